import { type ReactNode, useEffect, useEffectEvent, useLayoutEffect, useRef, useState } from 'react'
import { whenScrollRests } from '@/platform/scroll_rest'
import styles from './reel_pager.module.css'

interface ReelPagerProps {
  ids: readonly string[]
  current: string
  /** A finger or its throw moves the reels: they are not to change under it. */
  onMoving: () => void
  onRest: (current: string) => void
  reel: (id: string, isCurrent: boolean) => ReactNode
}

/**
 * One reel after the other, each as high as the scroller around them. The browser scrolls and stops at each; only the one on the
 * screen and its neighbours are in the page.
 */
export function ReelPager({ ids, current, onMoving, onRest, reel }: ReelPagerProps) {
  const strip = useRef<HTMLDivElement>(null)
  const place = ids.indexOf(current)
  /** On a ride, the one that takes most of the screen. */
  const [passing, setPassing] = useState<number>()
  const middle = passing ?? place

  const moved = useEffectEvent((at: number) => {
    setPassing(at)
    onMoving()
  })
  const rested = useEffectEvent((at: number) => {
    setPassing(undefined)
    onRest(ids[Math.min(at, ids.length - 1)]!)
  })
  useEffect(() => {
    const box = strip.current!.parentElement!
    const at = () => Math.round(box.scrollTop / heightOf(box))
    const follow = () => moved(at())
    box.addEventListener('scroll', follow, { passive: true })
    const stop = whenScrollRests(box, () => rested(at()))
    return () => {
      box.removeEventListener('scroll', follow)
      stop()
    }
  }, [])
  // Others have come or gone before it.
  useLayoutEffect(() => {
    const box = strip.current!.parentElement!
    const height = heightOf(box)
    if (Math.round(box.scrollTop / height) !== place) box.scrollTop = place * height
  }, [place])

  const first = Math.max(0, middle - 1)
  return (
    <div ref={strip} className={styles.strip} style={{ height: `calc(${ids.length} * 100cqh)` }}>
      {ids.slice(first, middle + 2).map((id, i) => {
        const isCurrent = id === current
        return (
          <div
            key={id}
            className={styles.place}
            style={{ top: `calc(${first + i} * 100cqh)` }}
            inert={!isCurrent}
          >
            {reel(id, isCurrent)}
          </div>
        )
      })}
    </div>
  )
}

/** With its fraction: after many reels, whole pixels would be far off. */
const heightOf = (box: Element) => box.getBoundingClientRect().height
