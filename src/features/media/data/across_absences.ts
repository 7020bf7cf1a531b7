import type { Lifecycle } from '@/platform/page/lifecycle'

/**
 * For work that needs the app in front. Phones stop an app that isn't: a failure of that kind is none, and `run` runs
 * again when the member is back.
 */
export async function acrossAbsences<T>(
  lifecycle: Lifecycle,
  run: () => Promise<T>,
  isOfAbsence: (error: unknown) => boolean,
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
