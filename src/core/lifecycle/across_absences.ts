import type { Lifecycle } from '@/platform/lifecycle'
import { ApiException } from '../network/api_exception'

/**
 * For what a member has set going and left. Phones stop an app that is not in front, and cut its line: a failure of
 * that kind is none, and `run` runs again when the member is back. So it must be able to go on where it was.
 */
export async function acrossAbsences<T>(
  lifecycle: Lifecycle,
  run: () => Promise<T>,
  isOfAbsence: (error: unknown) => boolean = isLineLost,
): Promise<T> {
  const isAway = () => lifecycle.state !== 'resumed'
  for (;;) {
    let wasAway = isAway()
    const stop = lifecycle.listen(() => {
      wasAway ||= isAway()
    })
    try {
      return await run()
    } catch (error) {
      if (!wasAway || !isOfAbsence(error)) throw error
    } finally {
      stop()
    }
    await comeBack(lifecycle)
  }
}

const isLineLost = (error: unknown) =>
  error instanceof ApiException && error.statusCode === undefined && !error.isCancelled

function comeBack(lifecycle: Lifecycle): Promise<void> {
  return new Promise(resolve => {
    const stop = lifecycle.listen(() => look())
    const look = () => {
      if (lifecycle.state !== 'resumed') return
      stop()
      resolve()
    }
    look()
  })
}
