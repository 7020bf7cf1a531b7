/** Browsers keep the delay in 32 bits and fire at once above this (24.8 days). */
const longestDelay = 2 ** 31 - 1

const waiting = new Set<() => void>()

if (typeof document !== 'undefined') {
  document.addEventListener('visibilitychange', () => {
    if (document.visibilityState !== 'visible') return
    // A timer that runs now may cancel one that is still to come.
    for (const check of [...waiting]) if (waiting.has(check)) check()
  })
}

/** Runs once after a wait of any length; returns what cancels it. */
export function after(milliseconds: number, run: () => void): () => void {
  // The steady clock stands still while the phone sleeps, and the calendar clock can be put back:
  // whichever is there first counts.
  const due = Date.now() + milliseconds
  const steadyDue = performance.now() + milliseconds
  const left = () => Math.min(due - Date.now(), steadyDue - performance.now())

  let timer: ReturnType<typeof setTimeout>
  const arm = () => {
    timer = setTimeout(check, Math.min(Math.max(left(), 0), longestDelay))
  }
  const cancel = () => {
    clearTimeout(timer)
    waiting.delete(check)
  }
  const check = () => {
    clearTimeout(timer)
    if (left() > 0) return arm()
    cancel()
    run()
  }
  waiting.add(check)
  arm()
  return cancel
}

/** In milliseconds: so soon after a page was busy, it has heard what fingers and keys did meanwhile. */
const hearing = 100
/** So often it listens at most: on a page that is busy all the time, nothing would else ever happen. */
const attempts = 3

/**
 * For what happens unless a finger or a key does something before. A busy page may run a timer sooner than it hears what
 * they did long before that: this one runs once it has listened for a moment.
 */
export function afterHearing(milliseconds: number, run: () => void): () => void {
  let left = attempts
  const listen = () => {
    const due = performance.now() + hearing
    cancel = after(hearing, () => (--left === 0 || performance.now() < due + hearing ? run() : listen()))
  }
  let cancel = after(milliseconds - hearing, listen)
  return () => cancel()
}

export function wait(milliseconds: number): Promise<void> {
  return new Promise(resolve => after(milliseconds, resolve))
}

/** False in a hidden page, and where there is none. */
export const drawsFrames = () => typeof document !== 'undefined' && document.visibilityState === 'visible'

/** Settles just before the next frame: what runs then is drawn with it. */
export function nextFrame(): Promise<void> {
  return new Promise(come => {
    requestAnimationFrame(() => come())
    // A browser may stop to draw before the page hears that it is hidden.
    after(100, come)
  })
}
