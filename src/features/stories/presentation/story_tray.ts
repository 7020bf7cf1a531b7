import { sessionEvents } from '@/core/auth/session_events'
import { path } from '@/core/network/api_path'
import { accountList, keptResource } from '@/core/paging/account_list'
import type { PagedSource } from '@/core/paging/paged_controller'
import { accessNewsProvider, followRelations } from '@/features/people/data/relations'
import { controllerProvider } from '@/platform/container/container'
import { readStoryTrayItem, type Story, type StoryTrayItem } from '../domain/story'
import { storyEventsProvider } from './story_actions'

/** What the service says of each author in the tray, whenever it was asked. */
export const storySummariesProvider = sessionEvents<StoryTrayItem>('storySummaries')

/** By their ids. Whoever asks for the stories of one author may learn what the tray does not know yet. */
export const authorsWithoutStoriesProvider = sessionEvents<string>('authorsWithoutStories')

/** With the member's own newest one. */
function withStory({ author, createdAt }: Story, items: readonly StoryTrayItem[]): readonly StoryTrayItem[] {
  const known = items.find(item => item.author.id === author.id)
  if (known && known.lastStoryAt >= createdAt) return items
  const storiesCount = (known?.storiesCount ?? 0) + 1
  const now = { author, storiesCount, hasUnseen: false, lastStoryAt: createdAt }
  return [now, ...items.filter(item => item !== known)]
}

/** For so long a story is there. */
const day = 24 * 3_600_000

/** Who has stories: the member as well. */
export const storyTrayProvider = controllerProvider('storyTray', ref => {
  const summaries = ref.watch(storySummariesProvider)
  const { fetchPage, keptFirstPage } = keptResource(ref, path`/stories`, readStoryTrayItem, 'stories-tray')
  const source: PagedSource<StoryTrayItem> = {
    async keptFirstPage() {
      const page = await keptFirstPage()
      const areThere = ({ lastStoryAt }: StoryTrayItem) => lastStoryAt.getTime() > Date.now() - day
      return page && { ...page, items: page.items.filter(areThere) }
    },
    keyOf: item => item.author.id,
    async fetchPage(cursor) {
      const page = await fetchPage(cursor)
      for (const author of page.items) summaries.tell(author)
      return page
    },
  }
  const tray = accountList(ref, source, accessNewsProvider)
  followRelations(ref, ({ userId, action }) => {
    if (action === 'block') tray.update(items => items.filter(({ author }) => author.id !== userId))
  })
  const stop = ref.watch(storyEventsProvider).listen(event => {
    const { author, createdAt } = event.story
    if (event.kind === 'published') tray.update(items => withStory(event.story, items))
    if (['published', 'deleted', 'ended'].includes(event.kind)) tray.upkeep.mayHaveChanged()
    if (event.kind !== 'seen' || !event.wasLast) return
    // A newer one than the last that was seen is unseen.
    tray.update(items =>
      items.map(item =>
        item.author.id === author.id && item.lastStoryAt <= createdAt ? { ...item, hasUnseen: false } : item,
      ),
    )
  })
  ref.onDispose(stop)
  const stopLeaving = ref.watch(authorsWithoutStoriesProvider).listen(authorId => {
    if (!tray.state.value?.items.some(({ author }) => author.id === authorId)) return
    tray.update(items => items.filter(({ author }) => author.id !== authorId))
    // The tray may be the newer one.
    tray.upkeep.mayHaveChanged()
  })
  ref.onDispose(stopLeaving)
  return tray
})
