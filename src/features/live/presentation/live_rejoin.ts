import { around } from '@/core/backoff'
import { reporter } from '@/core/errors/reporter'
import { ApiException } from '@/core/network/api_exception'
import { after } from '@/platform/time/timers'
import { LiveMediaException } from '../domain/live_media'

const second = 1_000
/** In milliseconds: after that, a stream is no longer brought back by itself. */
export const recoveryDeadline = 150 * second

const delays = (first: number, ...seconds: number[]) => [
  Math.random() * first * second,
  ...seconds.map(each => around(each * second)),
]

/** The waits before each attempt to join a stream again. */
export const rejoinDelays = () => delays(1, 2, 3, 5, 10, 10, 15, 15, 15, 15, 15)

/** The waits before each attempt to open the same playlist again. */
export const reopenDelays = () => delays(5, 5, 10, 15)

/** 'abandoned': nobody wants the stream any more. */
export type Rejoined =
  | { readonly outcome: 'back' | 'abandoned' }
  | { readonly outcome: 'gaveUp'; readonly error: unknown }
  | { readonly outcome: 'refused'; readonly error: ApiException }

/** A refusal holds, however often one asks. Without one, the next attempt may succeed. */
export function isLiveRefusal(error: unknown): error is ApiException {
  if (!(error instanceof ApiException)) return false
  const { statusCode = 0, code } = error
  const isPatience = statusCode === 408 || statusCode === 429 || code === 'live_media_not_ready'
  return statusCode >= 400 && statusCode < 500 && !isPatience
}

/**
 * Tries after each of the waits until it succeeds, and never longer than the deadline. An attempt that is too late
 * goes on by itself: its owner refuses what comes of it.
 */
export async function rejoinOnSchedule(
  attempt: () => Promise<void>,
  isWanted: () => boolean,
  delays: readonly number[] = rejoinDelays(),
): Promise<Rejoined> {
  let cancel = () => {}
  const deadline = new Promise<never>((_, fail) => {
    cancel = after(recoveryDeadline, () => fail(new Error('Live recovery deadline exceeded')))
  })
  // The deadline may pass while nobody awaits it: that must not count as an unhandled failure.
  deadline.catch(() => {})
  try {
    return await inTime(attempt, isWanted, delays, deadline)
  } catch (error) {
    return isWanted() ? { outcome: 'gaveUp', error } : { outcome: 'abandoned' }
  } finally {
    cancel()
  }
}

async function inTime(
  attempt: () => Promise<void>,
  isWanted: () => boolean,
  delays: readonly number[],
  deadline: Promise<never>,
): Promise<Rejoined> {
  let last: unknown
  for (const delay of delays) {
    if (delay > 0) await pause(delay, deadline)
    if (!isWanted()) return { outcome: 'abandoned' }
    try {
      await Promise.race([attempt(), deadline])
      return { outcome: isWanted() ? 'back' : 'abandoned' }
    } catch (error) {
      if (isLiveRefusal(error)) return { outcome: 'refused', error }
      if (!(error instanceof ApiException || error instanceof LiveMediaException)) throw error
      last = error
    }
  }
  throw last
}

async function pause(milliseconds: number, deadline: Promise<never>) {
  let cancel = () => {}
  const passed = new Promise<void>(pass => {
    cancel = after(milliseconds, pass)
  })
  await Promise.race([passed, deadline]).finally(cancel)
}

/** `phase`: who wanted what, as in "viewer/webrtc". */
export function reportRecoveryExhausted(error: unknown, phase: string) {
  const type = error instanceof Error ? error.name : typeof error
  const status = error instanceof ApiException ? error.statusCode : undefined
  const failure = new Error(`Live playback recovery exhausted: ${phase} / ${type} / ${status}`, {
    cause: error,
  })
  reporter.reportError(failure, 'live playback recovery exhausted')
}
