import type { LiveStream } from '@/features/live/domain/live_stream'
import type { StoryTrayItem } from '@/features/stories/domain/story'

interface TrayOrder {
  /** The member's own stories. */
  readonly own: StoryTrayItem | undefined
  readonly live: readonly LiveStream[]
  readonly authors: readonly StoryTrayItem[]
}

/** What the row of circles shows, from left to right. Nobody is there twice: who is on air is live. */
export function trayOrder(
  memberId: string | undefined,
  live: readonly LiveStream[],
  stories: readonly StoryTrayItem[],
): TrayOrder {
  const hosts = new Set(live.map(stream => stream.host.id))
  return {
    own: stories.find(({ author }) => author.id === memberId),
    live,
    authors: stories.filter(({ author }) => author.id !== memberId && !hosts.has(author.id)),
  }
}
