import { accountValue } from '@/core/account_value'
import { sessionUserIdProvider } from '@/core/auth/session'
import { sessionEvents } from '@/core/auth/session_events'
import { LoadedValue } from '@/core/loaded_value'
import { path } from '@/core/network/api_path'
import { apiClientProvider } from '@/core/providers'
import { accessNewsProvider } from '@/features/people/data/relations'
import { controllerFamily } from '@/platform/container/container'
import { type Highlight, readHighlight } from '../../domain/highlight'
import { storyEventsProvider } from '../story_actions'

/** The member's own stand on their profile from the start: it would jump when they come. */
const keepAs = 'highlights'

/** By their ids: whoever opens one may find that it has gone, as it does with its last story. */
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
    // The first story of each is its cover, and with the last one it has gone.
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
