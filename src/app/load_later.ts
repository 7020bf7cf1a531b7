import { Backoff } from '@/core/backoff'
import { reporter } from '@/core/errors/reporter'
import type { Scope } from '@/platform/container/container'
import { lifecycleProvider } from '@/platform/page/lifecycle'
import { quietMoment } from '@/platform/time/quiet_moment'
import { wait } from '@/platform/time/timers'

/** Loads what nobody waits for: after the first screen, and again and again until it is there. */
export async function loadLater<T>(scope: Scope, load: () => Promise<T>): Promise<T> {
  const backoff = new Backoff([5_000, 15_000, 60_000, 300_000])
  const stopListening = scope.read(lifecycleProvider).listen(() => backoff.hurry())
  await wait(2_000)
  await quietMoment()
  for (;;)
    try {
      const file = await load()
      stopListening()
      return file
    } catch (error) {
      reporter.recordMessage(`a part of the app is not there yet: ${error}`)
      await backoff.pause()
    }
}
