/*
 * Checks which live summaries the reader accepts and which it refuses. Each case lays a small
 * change over one valid, finished summary and expects either a result or a certain message. Most
 * refused cases are fields that are fine by themselves but contradict each other, such as figures
 * for a stream that is still on air.
 */
import { expect, test } from 'vitest'
import { Json } from '@/core/json'
import { readLiveSummary } from './stream_summary'

const host = { id: 'host', displayName: 'Mira', isVerified: false, hasTavoPlus: false }
const metrics = { uniqueViewers: 2, peakViewers: 1, reactions: 1, messages: 0, gifts: 0, durationMs: 5000 }
const viewer = { user: host, reactions: 1 }
const ready = {
  ...{ streamId: 's', host, title: '', status: 'READY', metrics, topViewers: [viewer], guests: [] },
  ...{ startedAt: '2027-01-01T10:00:00Z', endedAt: '2027-01-01T11:00:00Z' },
  ...{ canSeeViewers: true, hasMoreGuests: false, viewersComplete: true },
}
/**
 * The same figures without `uniqueViewers`: the key is absent, not null.
 */
const { uniqueViewers: _, ...uncounted } = metrics
const inconsistent = 'Inconsistent live summary'

test.each([
  ['a whole one', {}, undefined],
  ['one that is still on air', { status: 'LIVE', metrics: null, endedAt: null }, undefined],
  ['one that was never on air', { status: 'UNAVAILABLE', metrics: null }, undefined],
  ['an audience that nobody could count', { metrics: uncounted, viewersComplete: false }, undefined],
  ['figures of a running stream', { status: 'LIVE' }, inconsistent],
  ['no figures', { metrics: null }, inconsistent],
  ['no end', { endedAt: null }, inconsistent],
  ['too many on the podium', { topViewers: Array(4).fill(viewer) }, inconsistent],
  ['an audience counted and not counted', { viewersComplete: false }, inconsistent],
  ['an audience not counted, but complete', { metrics: uncounted }, inconsistent],
  ['less than nothing', { topViewers: [{ ...viewer, reactions: -1 }] }, 'Negative live statistic reactions'],
  ['another stream', { streamId: 'other' }, 'Wrong live summary stream'],
])('%s', (_, change, failure) => {
  // The change replaces whole top-level fields, so a case that alters `metrics` must bring all of
  // them. The reader is made for stream `s`, which is why another id fails.
  const read = () => readLiveSummary('s')(Json.of({ ...ready, ...change }))
  if (failure === undefined) expect(read()).toMatchObject({ host: { id: 'host' } })
  else expect(read).toThrow(failure)
})
