import { drawsFrames, nextFrame, wait } from '@/platform/time/timers'

/** For each millisecond that news take, fingers have so many; but no news wait longer than the second. */
const rest = 9
const longestRest = 200

const waiting: (() => void)[] = []
let isPaced = false

/**
 * What the live line tells is told together, once a frame, and more seldom where the phone is slow: a hundred events a
 * second, each drawn by itself, would leave no time for a finger. Their order stays, also among the answers (`tellNews`).
 */
export function tellSoon(tell: () => void) {
  waiting.push(tell)
  if (!drawsFrames()) tellNews()
  else if (!isPaced) void keepPace()
}

/** For whoever brings an answer: what has come before it is told before it. */
export function tellNews() {
  for (const tell of waiting.splice(0)) tell()
}

async function keepPace() {
  isPaced = true
  while (waiting.length > 0) {
    await nextFrame()
    const begun = performance.now()
    tellNews()
    // By then it is drawn.
    await wait(0)
    await wait(Math.min(rest * (performance.now() - begun), longestRest))
  }
  isPaced = false
}
