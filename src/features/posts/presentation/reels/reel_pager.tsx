import { type ReactNode, useEffect, useEffectEvent, useLayoutEffect, useRef, useState } from 'react'
import { whenScrollRests } from '@/platform/touch/scroll_rest'
import styles from './reel_pager.module.css'

interface ReelPagerProps {
  ids: readonly string[]
  current: string
  /** A finger or its throw moves the reels, which must not change meanwhile. */
  onMoving: () => void
  onRest: (current: string) => void
  reel: (id: string, isCurrent: boolean) => ReactNode
}

/** So many reels on either side have an empty place to stop at: thumbs can be faster than a slow phone. */
const placesAhead = 5

/**
 * Reels one after the other, each as high as the scroller around them. The browser scrolls, and stops at each reel.
 * Only the one on the screen and its neighbours are in the page.
 */
export function ReelPager({ ids, current, onMoving, onRest, reel }: ReelPagerProps) {
  const strip = useRef<HTMLDivElement>(null)
  const place = ids.indexOf(current)
  /** While the reels move, the place of the one that takes most of the screen. */
  const [passing, setPassing] = useState<number>()
  const middle = passing ?? place
  /** Where the scroller came to rest last: it may be on its way again before that is drawn. */
  const restedAt = useRef(0)

  const moved = useEffectEvent((at: number) => {
    setPassing(at)
    onMoving()
  })
  const rested = useEffectEvent((at: number) => {
    restedAt.current = at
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
  // Reels have come or gone above the current one: it stays on the screen.
  useLayoutEffect(() => {
    if (place === restedAt.current) return
    const box = strip.current!.parentElement!
    box.scrollTop = place * heightOf(box)
  }, [place])

  const first = Math.max(0, middle - placesAhead)
  return (
    <div ref={strip} className={styles.strip} style={{ height: `calc(${ids.length} * 100cqh)` }}>
      {ids.slice(first, middle + placesAhead + 1).map((id, i) => {
        const isNear = Math.abs(first + i - middle) < 2
        const isCurrent = id === current
        return (
          <div
            key={id}
            className={styles.place}
            style={{ top: `calc(${first + i} * 100cqh)` }}
            inert={!isCurrent}
          >
            {isNear && reel(id, isCurrent)}
          </div>
        )
      })}
    </div>
  )
}

/** Not `clientHeight`: after many reels, whole pixels would be far off. */
const heightOf = (box: Element) => box.getBoundingClientRect().height
