/*
 * Samples of the home page's parts for the gallery: the bar with various unread counts, the tray
 * in its loading, loaded and failed states, and the empty feed. They use the views that take their
 * data as props, so a state is set by hand and needs no server.
 */
import { ApiException } from '@/core/network/api_exception'
import type { LiveStream } from '@/features/live/domain/live_stream'
import type { UserSummary } from '@/features/people/domain/user_summary'
import type { StoryTrayItem } from '@/features/stories/domain/story'
import type { Gallery } from '@/gallery/gallery'
import { Phone } from '@/gallery/phone'
import { people } from '@/gallery/samples'
import { HomeBar } from './home_bar'
import { EmptyFeed } from './home_screen'
import { StoriesTrayView } from './stories_tray'

const { mira, ilya, long } = people

const story = (author: UserSummary, hasUnseen = true): StoryTrayItem => ({
  author,
  storiesCount: 2,
  hasUnseen,
  lastStoryAt: new Date(2026, 4, 9),
})

const stream: LiveStream = {
  id: 'stream',
  host: ilya,
  guests: [mira],
  title: 'Songs you ask for',
  titleRevision: 1,
  previewRevision: 1,
  visibility: 'public',
  bannerRevision: 1,
  status: 'live',
  viewers: 12,
  peakViewers: 20,
  giftLevel: 0,
  createdAt: new Date(2026, 4, 9),
}

/**
 * With the cap at 100, the samples cover zero, 99 just below it, 100 exactly on it and 250 beyond
 * it.
 */
const bar = (notifications: number, messages: number) => (
  <Phone height={56}>
    <HomeBar
      notifications={{ count: notifications, cap: 100 }}
      messages={{ count: messages, cap: 100 }}
      switchAccount={() => {}}
    />
  </Phone>
)

/**
 * The defaults are a loaded tray with no stories. `props` is spread last, so a sample names only
 * what differs.
 */
const tray = (props: Partial<Parameters<typeof StoriesTrayView>[0]>) => (
  <Phone height={120}>
    <StoriesTrayView
      memberId={mira.id}
      me={mira}
      live={[]}
      stories={{ value: { items: [] }, busy: false }}
      loadMore={() => {}}
      retry={() => {}}
      retryMore={() => {}}
      {...props}
    />
  </Phone>
)

/**
 * In the sample with a stream, mira is the member, so her story is the own one, and ilya is on
 * air, so his is left out of the authors. That leaves `long` and the copy of ilya, whose id is
 * changed to make him another person with a key of his own.
 */
export default {
  'nothing unread': bar(0, 0),
  'a few unread': bar(3, 99),
  'many unread': bar(100, 250),
  'stories and a stream': tray({
    live: [stream],
    stories: {
      value: { items: [story(mira), story(ilya), story(long), story({ ...ilya, id: 'x' }, false)] },
      busy: false,
    },
  }),
  'no stories yet': tray({}),
  'stories on their way': tray({ me: undefined, stories: { busy: true } }),
  'stories that did not come': tray({
    live: [stream],
    stories: { error: new ApiException({}), busy: false },
  }),
  'more stories that did not come': tray({
    stories: {
      value: { items: [story(mira), story(ilya)], nextCursor: 'next', loadMoreError: new ApiException({}) },
      busy: false,
    },
  }),
  'an empty feed': (
    <Phone height={320}>
      <EmptyFeed />
    </Phone>
  ),
} satisfies Gallery
