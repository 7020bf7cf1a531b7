/*
 * Runs the wake provider against a fake browser lock and a lifecycle moved by hand. Each request
 * adds a lock to one list, so that list shows both how often a lock was asked for and which ones
 * are still held.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { createScope, override } from '../container/container'
import { DrivenLifecycle, lifecycleProvider } from '../page/lifecycle'
import { screenWakeProvider } from './screen_wake'

afterEach(() => vi.unstubAllGlobals())

test('the screen stays on while anybody watches and the app is in front', async () => {
  const locks: { released: boolean; release: () => void }[] = []
  vi.stubGlobal('navigator', {
    wakeLock: {
      request: async () => {
        const lock = {
          released: false,
          release: () => {
            lock.released = true
          },
        }
        locks.push(lock)
        return lock
      },
    },
  })
  const lifecycle = new DrivenLifecycle()
  const scope = createScope({ overrides: [override(lifecycleProvider, () => lifecycle)] })
  const held = () => locks.map(lock => !lock.released)

  const stops = [scope.listen(screenWakeProvider, () => {}), scope.listen(screenWakeProvider, () => {})]
  await vi.waitFor(() => expect(held()).toEqual([true]))

  locks[0]!.release() // as the browser does
  lifecycle.change({ state: 'hidden' })
  lifecycle.change({ state: 'resumed' })
  // This change finds a lock that is held or already asked for, so it must not add a third entry.
  lifecycle.change({ online: false })
  await vi.waitFor(() => expect(held()).toEqual([false, true]))

  stops[0]!()
  // `waitFor` would pass at once here, so a real pause gives a wrong release time to show.
  await new Promise(resolve => setTimeout(resolve, 50))
  expect(held()).toEqual([false, true])
  stops[1]!()
  await vi.waitFor(() => expect(held()).toEqual([false, false]))
})
