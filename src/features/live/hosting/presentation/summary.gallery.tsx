/*
 * Builds four examples of a stream's summary, each inside a phone frame of a set height and with a
 * `refresh` that does nothing. All of them come from one full example: the host's view takes it as
 * it stands, and the others drop or replace parts of it.
 */
import type { Gallery } from '@/gallery/gallery'
import { Phone } from '@/gallery/phone'
import { people } from '@/gallery/samples'
import type { LiveSummary } from '../domain/stream_summary'
import { Summary } from './live_summary_view'

const { mira, ilya, long } = people
const minute = 60_000

/**
 * The times agree with the metrics: 18:30 to 19:32 is 62 minutes, the same as `durationMs`.
 */
const ofHost: LiveSummary = {
  host: mira,
  title: 'Evening songs',
  startedAt: new Date(2027, 0, 1, 18, 30),
  endedAt: new Date(2027, 0, 1, 19, 32),
  status: 'ready',
  metrics: {
    ...{ uniqueViewers: 12_480, peakViewers: 3_021, reactions: 21, messages: 1 },
    ...{ gifts: 3, durationMs: 62 * minute },
  },
  topViewers: [
    { user: ilya, reactions: 21, watchedMs: 61 * minute },
    { user: long, reactions: 1 },
  ],
  guests: [long],
  hasMoreGuests: true,
  canSeeViewers: true,
  viewersComplete: true,
}
/**
 * The key is taken out, not set to undefined, so the crowd's metrics don't contain it at all.
 */
const { uniqueViewers: _, ...uncounted } = ofHost.metrics!
const { metrics: __, ...unmeasured } = { ...ofHost, topViewers: [], guests: [] }

const summary = (shown: LiveSummary, height: number) => (
  <Phone height={height}>
    <Summary streamId="s" summary={shown} refresh={async () => {}} />
  </Phone>
)

export default {
  'for its host': summary(ofHost, 1150),
  'of a crowd that nobody could count': summary(
    { ...unmeasured, metrics: { ...uncounted, gifts: 0 }, viewersComplete: false, canSeeViewers: false },
    720,
  ),
  'still on air': summary({ ...unmeasured, status: 'live' }, 420),
  'never on air': summary({ ...unmeasured, status: 'unavailable', title: '' }, 420),
} satisfies Gallery
