import { path } from '@/core/network/api_path'
import { accountList, keptResource } from '@/core/paging/account_list'
import { controllerProvider } from '@/platform/container/container'
import { readStoryTrayItem } from '../domain/story'
import { storyEventsProvider } from './story_actions'

/** Who has stories: the member as well. */
export const storyTrayProvider = controllerProvider('storyTray', ref => {
  const tray = accountList(ref, {
    ...keptResource(ref, path`/stories`, readStoryTrayItem, 'stories-tray'),
    keyOf: item => item.author.id,
  })
  const stop = ref.watch(storyEventsProvider).listen(event => {
    if (event.kind === 'deleted') return tray.upkeep.mayHaveChanged()
    if (!event.wasLast) return
    const { author, createdAt } = event.story
    // A newer one than the last that was seen is unseen.
    tray.update(items =>
      items.map(item =>
        item.author.id === author.id && item.lastStoryAt <= createdAt ? { ...item, hasUnseen: false } : item,
      ),
    )
  })
  ref.onDispose(stop)
  return tray
})
