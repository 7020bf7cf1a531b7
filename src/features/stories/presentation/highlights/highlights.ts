import { sessionUserIdProvider } from '@/core/auth/session'
import { sessionEvents } from '@/core/auth/session_events'
import { path } from '@/core/network/api_path'
import { apiClientProvider } from '@/core/providers'
import { accountValue } from '@/core/values/account_value'
import { LoadedValue } from '@/core/values/loaded_value'
import { accessNewsProvider } from '@/features/people/data/relations'
import { controllerFamily } from '@/platform/container/container'
import { type Highlight, readHighlight } from '../../domain/highlight'
import { storyEventsProvider } from '../story_actions'

/** The member's own highlights are kept on the phone: their profile would jump if these came later. */
const keepAs = 'highlights'

/** Tells the id of a highlight that turned out empty when it was read: it has gone with its last story. */
export const emptiedHighlightsProvider = sessionEvents<string>('emptiedHighlights')

/** What a member keeps on their profile. */
export const highlightsProvider = controllerFamily('highlights', (ref, ownerId: string) => {
  const api = ref.watch(apiClientProvider)
  const isOwn = ref.watch(sessionUserIdProvider) === ownerId
  const highlights = new LoadedValue<readonly Highlight[]>(() =>
    api.getList(path`/users/${ownerId}/highlights`, readHighlight, isOwn ? { keepAs } : {}),
  )
  if (isOwn) void highlights.showKept(() => api.keptAnswer(keepAs, json => json.list('items', readHighlight)))
  const stop = ref.watch(storyEventsProvider).listen(({ kind }) => {
    // The story may have been a highlight's cover, or its last one, with which the highlight goes, too.
    if (kind === 'deleted') highlights.upkeep.mayHaveChanged()
  })
  ref.onDispose(stop)
  const stopEmptying = ref.watch(emptiedHighlightsProvider).listen(id => {
    if (!highlights.state.value?.some(each => each.id === id)) return
    highlights.update(all => all.filter(each => each.id !== id))
    highlights.upkeep.mayHaveChanged()
  })
  ref.onDispose(stopEmptying)
  return accountValue(ref, highlights, accessNewsProvider)
})
