/*
 * Checks that a fresh clock replaces an hour's correction stored by an earlier one, even when its
 * own is close to zero.
 */
import { expect, test } from 'vitest'
import { memoryFiles } from '@/platform/files/memory_files'
import { LocalStore } from '../storage/local_store'
import { ServiceClock } from './service_clock'

test('a clock that was an hour slow, and was set right while the app was closed, is right for the service worker, too', async () => {
  const store = new LocalStore(memoryFiles(), 'device')
  const request = { method: 'GET', url: '/', headers: {} }
  // Each round's clock has noted nothing yet, so the second stores its offset near 0 over
  // 3,600,000.
  for (const slowBy of [3_600_000, 0]) {
    const headers = new Headers({ date: new Date(Date.now() + slowBy).toUTCString() })
    await new ServiceClock(store).follow(request, async () => ({ request, status: 200, headers, text: '' }))
  }
  const clock = new ServiceClock(store)
  await clock.recall()
  expect(Math.abs(clock.now() - Date.now())).toBeLessThan(3_000)
})
