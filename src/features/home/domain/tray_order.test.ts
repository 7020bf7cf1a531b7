/*
 * Checks who lands where in the home tray: the member's own stories, the streams, and the other
 * authors. The helpers build whole domain objects from a bare id, so a table row is just lists of
 * ids, and the result is turned back into ids to compare.
 */
import { expect, test } from 'vitest'
import type { LiveStream } from '@/features/live/domain/live_stream'
import type { UserSummary } from '@/features/people/domain/user_summary'
import type { StoryTrayItem } from '@/features/stories/domain/story'
import { trayOrder } from './tray_order'

const member = (id: string): UserSummary => ({ id, displayName: id, isVerified: false, hasTavoPlus: false })
const story = (id: string): StoryTrayItem => ({
  author: member(id),
  storiesCount: 1,
  hasUnseen: true,
  lastStoryAt: new Date(0),
})
const stream = (hostId: string): LiveStream => ({
  id: `${hostId}'s stream`,
  host: member(hostId),
  guests: [],
  title: '',
  titleRevision: 1,
  previewRevision: 1,
  visibility: 'public',
  bannerRevision: 1,
  status: 'live',
  viewers: 0,
  peakViewers: 0,
  giftLevel: 0,
  createdAt: new Date(0),
})

test.each<[string, promoted: string[], live: string[], stories: string[], shown: object]>([
  ['own stories stand apart', [], [], ['a', 'me', 'b'], { own: 'me', live: [], authors: ['a', 'b'] }],
  [
    'who is on air is not among the stories',
    [],
    ['c', 'b'],
    ['a', 'b'],
    { live: ['c', 'b'], authors: ['a'] },
  ],
  ['who is promoted is nowhere else', ['c', 'a'], ['c', 'b'], ['a', 'd'], { live: ['b'], authors: ['d'] }],
])('%s', (_, promoted, live, stories, shown) => {
  // In the last row, c and a are promoted: c leaves the streams and a leaves the stories, so only
  // b is live and d an author.
  const order = trayOrder('me', live.map(stream), stories.map(story), promoted)
  // `toEqual` passes over undefined properties, so rows without `own` expect that there is none.
  expect({
    own: order.own?.author.id,
    live: order.live.map(each => each.host.id),
    authors: order.authors.map(each => each.author.id),
  }).toEqual(shown)
})
