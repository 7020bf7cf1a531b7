/*
 * Plays gifts against faked timers and compares what was drawn and heard, and when, with what was
 * due. `show` builds an effect whose needs only write notes, and counts the pictures and frames
 * still open. The tests then move time on, read the notes, and expect the count to be back at
 * zero.
 */
import fc from 'fast-check'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { collectReports } from '@/core/auth/testing'
import { wait } from '@/platform/time/timers'
import { GiftEffect } from './gift_effect'

let reports: string[]
beforeEach(() => {
  vi.useFakeTimers()
  reports = collectReports()
})
afterEach(() => void vi.useRealTimers())

/**
 * The async form also lets promises settle between timers, which decoding and loading depend on.
 */
const pass = (milliseconds: number) => vi.advanceTimersByTimeAsync(milliseconds)

interface Case {
  /** In milliseconds since the gift has begun. */
  readonly cameAt?: number
  readonly frames?: number
  /** How long each frame takes to decode, over and over. */
  readonly decoding?: readonly number[]
  readonly broken?: number
  readonly sound?: 'fails'
}

/** Frames of 100 ms. Tells what was seen and heard, each with its moment. */
function show({ cameAt = 0, frames = 10, decoding = [0], broken, sound }: Case) {
  const seen: string[] = []
  let decoded = 0
  let open = 0
  // Set back by `cameAt`, so the gift is already that far along when the effect starts.
  const begun = performance.now() - cameAt
  const elapsed = () => performance.now() - begun
  const opened = () => {
    // Counts the animation and every frame, each with its own `close`.
    open++
    return () => void open--
  }
  /** Faked timers wait for a millisecond at least. */
  const note = (what: string, at = elapsed()) => void seen.push(`${what} ${Math.floor(at / 10) * 10}`)
  const effect = new GiftEffect({
    elapsed,
    open: async () => ({
      frameCount: frames,
      async frame(index) {
        await wait(decoding[decoded++ % decoding.length]!)
        if (index === broken) throw new Error('damaged')
        return { image: index as unknown as ImageBitmap, start: index * 100, duration: 100, close: opened() }
      },
      close: opened(),
    }),
    draw: ({ image }) => note(`${image}`),
    playWhole: async () => note('whole'),
    clear: () => note('cover'),
    async loadSound() {
      await wait(50)
      if (sound) throw new Error('refused')
      return new Blob()
    },
    playSound: (_, place) => note('sound', place()),
    stopSound: () => note('silence'),
  })
  void effect.play()
  return { effect, seen, open: () => open }
}

// In the slow row frame 0 is ready at 230, past its end at 100 and the 100 ms of grace, so it is
// not drawn. Another 230 ms of decoding would end at 460, so frames 1 to 3 are skipped and 4 comes
// next.
test.each<[string, Case, string[]]>([
  ['from its beginning', { frames: 3 }, ['0 0', 'sound 50', '1 100', '2 200']],
  ['from where it is for who comes late', { cameAt: 230, frames: 4 }, ['2 230', 'sound 280', '3 300']],
  ['its last picture stays', { cameAt: 900, frames: 3 }, ['2 900', 'sound 950']],
  [
    'a slow phone leaves pictures out',
    { frames: 12, decoding: [230] },
    ['4 460', 'sound 510', '6 690', '9 920', '11 1150'],
  ],
  [
    'the cover, when it breaks',
    { frames: 4, broken: 2 },
    ['0 0', 'sound 50', '1 100', 'cover 100', 'silence 100'],
  ],
  ['the cover, when it does not move', { frames: 1 }, ['cover 0', 'silence 0']],
  ['without sound', { frames: 2, sound: 'fails' }, ['0 0', '1 100']],
])('plays in step with all others: %s', async (_, row, seen) => {
  const shown = show(row)
  await pass(2_000)
  expect(shown.seen).toEqual(seen)
  expect(shown.open()).toBe(0)
  expect(reports).toHaveLength(row.broken || row.sound || row.frames === 1 ? 1 : 0)
})

test('leaves nothing behind when it is cut short, at any moment', async () => {
  // With 30 ms of decoding these moments fall before the first frame, during its decoding, while
  // the sound loads, in the wait for frame 2, and after the last picture.
  for (const moment of [0, 10, 35, 150, 990]) {
    const shown = show({ decoding: [30] })
    await pass(moment)
    shown.effect.finish()
    // Counted after `finish`, whose own note of silence is allowed; anything later is not.
    const count = shown.seen.length
    await pass(1_000)
    expect([shown.open(), vi.getTimerCount(), shown.seen.slice(count).join()]).toEqual([0, 0, ''])
  }
  expect(reports).toEqual([])
})

test('however unsteady a phone is, it shows pictures when they are due, and goes on doing so', () =>
  fc.assert(
    fc.asyncProperty(
      fc.array(fc.integer({ min: 1, max: 300 }), { minLength: 1, maxLength: 20 }),
      fc.integer({ min: 0, max: 2_000 }),
      async (decoding, cameAt) => {
        const frames = 40
        const shown = show({ decoding, cameAt, frames })
        await pass(10_000)
        // Notes of the sound turn into `NaN`, which fails the comparison, so just the frames
        // remain.
        const drawn = shown.seen.map(each => each.split(' ').map(Number)).filter(([frame]) => frame! >= 0)
        let last = cameAt
        for (const [frame, at] of drawn) {
          const late = at! - frame! * 100
          expect(late).toBeGreaterThanOrEqual(0)
          // A frame lasts 100 ms and may be drawn up to 100 ms after its end. The last one is
          // exempt, because it is drawn however late it comes.
          if (frame! < frames - 1) expect(late).toBeLessThanOrEqual(200)
          // `last` begins at `cameAt`, so the wait for the first picture is limited as well.
          expect(at! - last).toBeLessThan(1_200)
          last = at!
        }
        expect(drawn.at(-1)![0]).toBe(frames - 1)
        expect(shown.open()).toBe(0)
      },
    ),
  ))
