import { after, wait } from './timers'

/** In milliseconds: so long the phone belongs to what a touch has asked for. */
const turnOfTouch = 700
let touchedAt = Number.NEGATIVE_INFINITY
if (typeof document !== 'undefined')
  document.addEventListener(
    'pointerdown',
    () => {
      touchedAt = performance.now()
    },
    { capture: true, passive: true },
  )

/** A moment in which nobody waits for the processor; soon, where the browser doesn't tell. It gives way to a touch. */
export async function quietMoment(): Promise<void> {
  for (;;) {
    await new Promise<void>(come => {
      if ('requestIdleCallback' in globalThis) requestIdleCallback(() => come())
      else after(200, come)
    })
    const left = touchedAt + turnOfTouch - performance.now()
    if (left <= 0) return
    await wait(left)
  }
}
