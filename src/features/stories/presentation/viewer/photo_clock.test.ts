/*
 * Checks PhotoClock against a fake animation driven by fake timers. Fifty photos are held and
 * released in a pseudo-random order, while the test itself adds up the time each was shown. The
 * end must come once, only after the full time, and never during a hold.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { after } from '@/platform/time/timers'
import { PhotoClock, photoTime } from './photo_clock'

beforeEach(() => vi.useFakeTimers())
afterEach(() => vi.useRealTimers())

/** As browsers do it: the news of the end comes a moment after it. */
class Run {
  playState: AnimationPlayState = 'idle'
  onfinish = () => {}
  #left = photoTime
  #since = 0
  #stop = () => {}

  play() {
    // Playing a finished animation starts it over, which PhotoClock must avoid; the fake copies
    // this so that the test would notice.
    if (this.playState === 'finished') this.#left = photoTime
    this.playState = 'running'
    this.#since = Date.now()
    this.#stop = after(this.#left, () => {
      this.playState = 'finished'
      after(1, () => this.onfinish())
    })
  }

  pause() {
    // Paused after 1200 ms, a run of 5000 has 3800 left for the next `play`.
    if (this.playState === 'running') this.#left -= Date.now() - this.#since
    this.#stop()
    this.playState = 'paused'
  }

  cancel() {
    this.#stop()
    this.playState = 'idle'
  }
}

const reasons = ['away', 'sheet', 'profile', 'move', 'finger', 'swipe', 'zoom', 'keyboard', 'pause']

test('a photo gets its time, whatever holds it, and ends once', () => {
  let last = 1
  const random = (below: number) => {
    // The seed is fixed, so each run of the test goes through the same sequence.
    last = (last * 16_807) % 2_147_483_647
    return last % below
  }
  for (let photo = 0; photo < 50; photo++) {
    const holds = new Set<string>()
    let shown = 0
    let ends = 0
    const bar = { animate: () => new Run() as unknown as Animation }
    const clock = new PhotoClock(bar, () => {
      ends++
      expect(holds.size).toBe(0)
    })
    clock.play(true)
    while (shown < photoTime) {
      // While the photo plays, a step never goes past the time it has left, so the loop stops
      // exactly at the finish, before `onfinish` has fired.
      const time = Math.min(random(900), holds.size > 0 ? 900 : photoTime - shown)
      vi.advanceTimersByTime(time)
      if (holds.size === 0) shown += time
      expect(ends).toBe(0)
      // Reasons to hold the photo overlap, and end in any order.
      const reason = reasons[random(reasons.length)]!
      if (!holds.delete(reason) && random(3) > 0) holds.add(reason)
      clock.play(holds.size === 0)
    }
    // This millisecond brings `onfinish`. The last step of the loop may have added a hold, and
    // then the end has to wait for the release below.
    vi.advanceTimersByTime(1)
    expect(ends).toBe(holds.size > 0 ? 0 : 1)
    holds.clear()
    clock.play(true)
    expect(ends).toBe(1)
    vi.advanceTimersByTime(2 * photoTime)
    expect(ends).toBe(1)
  }
})
