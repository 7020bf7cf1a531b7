import { sessionEvents } from '@/core/auth/session_events'
import { path } from '@/core/network/api_path'
import { serviceClockProvider } from '@/core/network/service_clock'
import { accountList, keptResource } from '@/core/paging/account_list'
import type { PagedSource } from '@/core/paging/paged_controller'
import { accessNewsProvider, onRelationChange } from '@/features/people/data/relations'
import { controllerProvider } from '@/platform/container/container'
import { readStoryTrayItem, type Story, type StoryTrayItem } from '../../domain/story'
import { storyEventsProvider } from '../story_actions'

/** What the service says of each author in the tray, whenever it was asked. */
export const storySummariesProvider = sessionEvents<StoryTrayItem>('storySummaries')

interface KnownStories {
  readonly authorId: string
  /** The oldest first. */
  readonly stories: readonly Story[]
}

/** Told when an author's stories were read or seen: that may be newer than what the tray knows. */
export const knownStoriesProvider = sessionEvents<KnownStories>('knownStories')

/** The tray after the member has published a story. */
function withStory({ author, createdAt }: Story, items: readonly StoryTrayItem[]): readonly StoryTrayItem[] {
  const known = items.find(item => item.author.id === author.id)
  if (known && known.lastStoryAt >= createdAt) return items
  const storiesCount = (known?.storiesCount ?? 0) + 1
  const now = { author, storiesCount, hasUnseen: false, lastStoryAt: createdAt }
  return [now, ...items.filter(item => item !== known)]
}

/** In milliseconds: how long a story is there. */
const day = 24 * 3_600_000

/** Who has stories: the member as well. */
export const storyTrayProvider = controllerProvider('storyTray', ref => {
  const summaries = ref.watch(storySummariesProvider)
  const clock = ref.watch(serviceClockProvider)
  const { fetchPage, keptFirstPage } = keptResource(ref, path`/stories`, readStoryTrayItem, 'stories-tray')
  const source: PagedSource<StoryTrayItem> = {
    async keptFirstPage() {
      const page = await keptFirstPage()
      const areThere = ({ lastStoryAt }: StoryTrayItem) => lastStoryAt.getTime() > clock.now() - day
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
  onRelationChange(ref, ({ userId, action }) => {
    if (action === 'block') tray.update(items => items.filter(({ author }) => author.id !== userId))
  })
  const stop = ref.watch(storyEventsProvider).listen(({ kind, story }) => {
    if (kind === 'published') tray.update(items => withStory(story, items))
    if (['published', 'deleted', 'ended'].includes(kind)) tray.upkeep.mayHaveChanged()
  })
  ref.onDispose(stop)
  const stopComparing = ref.watch(knownStoriesProvider).listen(({ authorId, stories }) => {
    if (!tray.state.value?.items.some(({ author }) => author.id === authorId)) return
    const last = stories.at(-1)
    if (!last) {
      tray.update(items => items.filter(({ author }) => author.id !== authorId))
      // The tray may know of a story that is newer than that list: the service tells.
      tray.upkeep.mayHaveChanged()
    } else if (stories.every(({ seen }) => seen))
      // The tray may know of a story that is newer than these, and unseen.
      tray.update(items =>
        items.map(item =>
          item.author.id === authorId && item.lastStoryAt <= last.createdAt
            ? { ...item, hasUnseen: false }
            : item,
        ),
      )
  })
  ref.onDispose(stopComparing)
  return tray
})
