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
  /** Hosts whose streams have a place before all others. */
  promoted: readonly string[] = [],
): TrayOrder {
  const others = live.filter(stream => !promoted.includes(stream.host.id))
  const hosts = new Set([...promoted, ...others.map(stream => stream.host.id)])
  return {
    own: stories.find(({ author }) => author.id === memberId),
    live: others,
    authors: stories.filter(({ author }) => author.id !== memberId && !hosts.has(author.id)),
  }
}
