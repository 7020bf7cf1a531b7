import { afterHearing } from '../time/timers'

/** Safari before 26.2 does not tell when scrolling ends: there it has ended when nothing moved for so long. */
const stillness = 100

/** Calls each time that a scroller has come to rest and no finger holds it. Returns what ends it. */
export function whenScrollRests(scroller: HTMLElement, rested: () => void): () => void {
  const end = new AbortController()
  const options = { signal: end.signal, passive: true }
  if ('onscrollend' in window) {
    scroller.addEventListener('scrollend', rested, options)
    return () => end.abort()
  }
  let stopWaiting = () => {}
  let isHeld = false
  let isMoving = false
  const wait = () => {
    stopWaiting()
    if (isMoving && !isHeld)
      stopWaiting = afterHearing(stillness, () => {
        isMoving = false
        rested()
      })
  }
  const scrolled = () => {
    isMoving = true
    wait()
  }
  const touched = ({ touches }: TouchEvent) => {
    isHeld = touches.length > 0
    wait()
  }
  scroller.addEventListener('scroll', scrolled, options)
  for (const type of ['touchstart', 'touchend', 'touchcancel'] as const)
    scroller.addEventListener(type, touched, options)
  return () => {
    end.abort()
    stopWaiting()
  }
}
