import { useEffect, useEffectEvent, useRef } from 'react'
import styles from './paged.module.css'

interface LoadMoreProps {
  onEnd: () => void
  /** How many pixels before the end of the scroller `onEnd` is called. */
  within: number
  /** What the list shows: when that changes and the end is still near, more is wanted at once. */
  shown: unknown
}

/** A fast ride must not have to wait at the end: more is wanted when it is so many milliseconds away. */
const inTime = 500

/** Stands at the end of a scroller, or first in one that grows upwards, and calls when the member comes near. */
export function LoadMore({ onEnd, within, shown }: LoadMoreProps) {
  const mark = useRef<HTMLDivElement>(null)
  const call = useEffectEvent(onEnd)
  // biome-ignore lint/correctness/useExhaustiveDependencies: a new observer looks once at once.
  useEffect(() => {
    const end = mark.current!
    const scroller = end.parentElement!
    // A busy page hears of several looks at once: the last one counts.
    const observer = new IntersectionObserver(looks => looks.at(-1)!.isIntersecting && call(), {
      root: scroller,
      rootMargin: `${within}px`,
    })
    // Chromium does not look again when rows turn out smaller than they were thought to be.
    const sizes = new ResizeObserver(() => {
      observer.unobserve(end)
      observer.observe(end)
    })
    for (const each of scroller.children) sizes.observe(each)
    return () => {
      observer.disconnect()
      sizes.disconnect()
    }
  }, [within, shown])
  useEffect(() => {
    const scroller = mark.current!.parentElement!
    const isAtTop = scroller.firstElementChild === mark.current
    const wayLeft = () =>
      isAtTop ? scroller.scrollTop : scroller.scrollHeight - scroller.clientHeight - scroller.scrollTop
    let last = { left: wayLeft(), time: performance.now() }
    const ride = ({ timeStamp: time }: Event) => {
      const left = wayLeft()
      const speed = (last.left - left) / (time - last.time)
      last = { left, time }
      if (speed > 0 && left < speed * inTime) call()
    }
    scroller.addEventListener('scroll', ride, { passive: true })
    return () => scroller.removeEventListener('scroll', ride)
  }, [])
  return <div ref={mark} className={styles.end} />
}
