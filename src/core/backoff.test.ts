import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { after, wait } from '@/platform/time/timers'
import { Backoff } from './backoff'

beforeEach(() => {
  vi.useFakeTimers()
  vi.spyOn(Math, 'random').mockReturnValue(0.5) // no jitter
})
afterEach(() => {
  vi.restoreAllMocks()
  vi.useRealTimers()
})

/** Each attempt takes ten seconds and fails. The seconds in which there is hope, and those in which attempts begin. */
test.each<[string, hope: number[], attempts: number[]]>([
  ['the pauses grow', [], [0, 11, 41, 111]],
  ['hope ends a pause', [25], [0, 11, 25, 95]],
  ['… and the one after an attempt that it came too late for', [15], [0, 11, 21, 91]],
  [
    '… but not the first, or a crowd that has lost the service would come back together',
    [5],
    [0, 11, 41, 111],
  ],
])('%s', async (_, hope, attempts) => {
  const backoff = new Backoff([1_000, 20_000, 60_000])
  const begun: number[] = []
  const start = Date.now()
  const goOn = async () => {
    while (begun.push((Date.now() - start) / 1_000) < 4) {
      await wait(10_000)
      await backoff.pause()
    }
  }
  for (const each of hope) after(each * 1_000, () => backoff.hurry())
  void goOn()
  await vi.advanceTimersByTimeAsync(200_000)
  expect(begun).toEqual(attempts)
})
