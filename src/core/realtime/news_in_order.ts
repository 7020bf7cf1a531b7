import { drawsFrames, nextFrame, wait } from '@/platform/time/timers'

/** In milliseconds: fingers have `rest` for each one that news have taken. No news wait longer than `longestRest`. */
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

/** Called before an answer is handed out: events that came before the answer are told before it. */
export function tellNews() {
  for (const tell of waiting.splice(0)) tell()
}

async function keepPace() {
  isPaced = true
  while (waiting.length > 0) {
    await nextFrame()
    const begun = performance.now()
    tellNews()
    // After this, the browser has drawn the frame.
    await wait(0)
    await wait(Math.min(rest * (performance.now() - begun), longestRest))
  }
  isPaced = false
}
