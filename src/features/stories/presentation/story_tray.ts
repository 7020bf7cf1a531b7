import { path } from '@/core/network/api_path'
import { accountList, keptResource } from '@/core/paging/account_list'
import { controllerProvider } from '@/platform/container/container'
import { readStoryTrayItem, type Story, type StoryTrayItem } from '../domain/story'
import { storyEventsProvider } from './story_actions'

/** With the member's own newest one. */
function withStory({ author, createdAt }: Story, items: readonly StoryTrayItem[]): readonly StoryTrayItem[] {
  const known = items.find(item => item.author.id === author.id)
  if (known && known.lastStoryAt >= createdAt) return items
  const storiesCount = (known?.storiesCount ?? 0) + 1
  const now = { author, storiesCount, hasUnseen: false, lastStoryAt: createdAt }
  return [now, ...items.filter(item => item !== known)]
}

/** Who has stories: the member as well. */
export const storyTrayProvider = controllerProvider('storyTray', ref => {
  const tray = accountList(ref, {
    ...keptResource(ref, path`/stories`, readStoryTrayItem, 'stories-tray'),
    keyOf: item => item.author.id,
  })
  const stop = ref.watch(storyEventsProvider).listen(event => {
    const { author, createdAt } = event.story
    if (event.kind === 'published') tray.update(items => withStory(event.story, items))
    if (event.kind === 'published' || event.kind === 'deleted') tray.upkeep.mayHaveChanged()
    if (event.kind !== 'seen' || !event.wasLast) return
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
