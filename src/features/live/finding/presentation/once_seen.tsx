import { type ReactNode, useEffect, useLayoutEffect, useRef } from 'react'
import { appForegroundProvider } from '@/core/lifecycle/app_foreground'
import { useOperations, useWatch } from '@/platform/container/react'
import { useLife } from '@/platform/navigation/use_page'
import { moved } from '@/platform/touch/gestures'
import type { LivePromotion, PromotionSurface } from '../domain/live_promotion'
import { impressionsProvider, keyOf } from './live_promotions'
import styles from './promotions.module.css'

interface OnceSeenProps {
  surface: PromotionSurface
  promotion: LivePromotion
  /** The place is one circle among others. */
  isCircle?: boolean
  /** What stands there was to be seen before: it does not wait for the service. */
  isInSight?: boolean
  children: ReactNode
}

/** Keeps the place of a promotion, and shows it there when half of the place was seen and the service agrees. */
export function OnceSeen({ surface, promotion, isCircle, isInSight = false, children }: OnceSeenProps) {
  const place = useRef<HTMLDivElement>(null)
  const isShown = useWatch(impressionsProvider(surface), all => all[keyOf(promotion)])
  const { see } = useOperations(impressionsProvider(surface))
  const isInFront = useWatch(appForegroundProvider)
  const isThere = isShown ?? isInSight
  const isWaiting = useLife().isCurrent && isInFront && isShown === undefined
  useEffect(() => {
    if (!isWaiting) return
    const observer = new IntersectionObserver(
      looks => {
        if (looks.at(-1)!.intersectionRatio >= 0.5) void see(promotion)
      },
      { threshold: 0.5 },
    )
    observer.observe(place.current!)
    return () => observer.disconnect()
    // A newer record of it is a reason to try again.
  }, [isWaiting, see, promotion])
  // It comes late, and moves the circles that somebody may be about to press: all but the member's own.
  const row = useRef<Element>(null)
  // biome-ignore lint/correctness/useExhaustiveDependencies: once it is shown, the second circle of the same host goes
  useLayoutEffect(() => {
    if (!isCircle) return
    row.current ??= place.current?.parentElement ?? null
    const [, ...others] = row.current?.children ?? []
    const ends = others.map(each => moved(each as HTMLElement))
    return () => {
      for (const end of ends) end?.()
    }
  }, [isCircle, isThere])
  if (isShown === false) return null
  return (
    <div ref={place} className={isThere ? undefined : styles.place} data-circle={isCircle || undefined}>
      {isThere && children}
    </div>
  )
}
