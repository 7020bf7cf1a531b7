import { type HttpAnswer, HttpFailure, type Step } from '@/platform/http/http'
import { after } from '@/platform/time/timers'
import { around } from '../../backoff'
import { refusalBody } from '../answer_body'
import { patience } from '../patience'

const pauses = [500, 2000, 4000, 6000]
const longestWish = 30_000
/** In milliseconds: the longest that somebody may have waited when the last repeat begins. Two silences use it up. */
const longestWait = 2 * patience

/**
 * Sends again what failed for a passing reason, a little later each time. Safe for writes as well: the service
 * knows a repeat by its key.
 *
 * A phone that knows that it is offline is told so by the first failure. That attempt is made all the same, since the
 * phone may be wrong.
 */
export function repeat(isOffline: () => boolean): Step {
  return async (request, next) => {
    let waited = 0
    for (let repeats = 0; ; repeats++) {
      const start = performance.now()
      const attempt = next({ ...request, repeats })
      const wish = await attempt.then(wishedPause, pauseAfterFailure)
      // No silence lasts longer than `patience`: if more time has passed, the phone stood still, and nobody waited.
      waited += Math.min(performance.now() - start, patience)
      const pause = pauses[repeats]
      if (request.repeatable === false || pause === undefined || wish === undefined || isOffline())
        return attempt
      const rested = Math.max(wish, around(pause))
      waited += rested
      if (waited > longestWait) return attempt
      await rest(rested, request.signal, request.lastRepeat)
      if (request.lastRepeat?.aborted) return attempt
    }
  }
}

/** How long the service asks to wait, in milliseconds. Undefined when a repeat would not help. */
function wishedPause(answer: HttpAnswer): number | undefined {
  const { status, headers } = answer
  const isPassing =
    [502, 503, 504].includes(status) || (status === 409 && refusalBody(answer).code === 'request_in_progress')
  if (!isPassing) return undefined
  const wish = headers.get('retry-after')?.trim()
  if (wish === undefined) return 0
  const pause = /^\d+$/.test(wish) ? Number(wish) * 1000 : httpDate(wish) - Date.now()
  return pause <= longestWish ? pause : undefined
}

const pauseAfterFailure = (failure: unknown) =>
  failure instanceof HttpFailure && failure.kind !== 'cancelled' ? 0 : undefined

// The browser's own reading finds a date in nearly everything.
const httpDate = (text: string) =>
  /^\w{3}, \d\d \w{3} \d{4} \d\d:\d\d:\d\d GMT$/.test(text) ? Date.parse(text) : Number.NaN

/** Ends early when the request is given up; sending it then fails as cancelled. */
function rest(milliseconds: number, ...signals: (AbortSignal | undefined)[]): Promise<void> {
  return new Promise(resolve => {
    const end = () => {
      cancel()
      for (const signal of signals) signal?.removeEventListener('abort', end)
      resolve()
    }
    const cancel = after(milliseconds, end)
    for (const signal of signals) signal?.addEventListener('abort', end)
  })
}
