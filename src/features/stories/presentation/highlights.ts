import { accountValue } from '@/core/account_value'
import { LoadedValue } from '@/core/loaded_value'
import { relationNewsProvider } from '@/features/people/data/relations'
import { controllerFamily } from '@/platform/container/container'
import { highlightsRepositoryProvider } from '../data/highlights_repository'
import type { Highlight } from '../domain/highlight'
import { storyEventsProvider } from './story_actions'

/** What a member keeps on their profile. */
export const highlightsProvider = controllerFamily('highlights', (ref, ownerId: string) => {
  const repository = ref.watch(highlightsRepositoryProvider)
  const highlights = new LoadedValue<readonly Highlight[]>(() => repository.of(ownerId))
  const stop = ref.watch(storyEventsProvider).listen(({ kind }) => {
    // The first story of each is its cover, and with the last one it has gone.
    if (kind === 'deleted' || kind === 'kept') highlights.upkeep.mayHaveChanged()
  })
  ref.onDispose(stop)
  return accountValue(ref, highlights, relationNewsProvider)
})
