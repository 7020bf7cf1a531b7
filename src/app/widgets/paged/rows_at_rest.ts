import { type RefObject, useEffect, useEffectEvent } from 'react'
import type { RowsInView } from '@/core/paging/loaded_pages'
import { after } from '@/platform/time/timers'

/** In milliseconds: rows that only fly by don't count. */
const pause = 150

/** Tells which rows have come to rest on the screen: again after each ride, and when the list shows something else. */
export function useRowsAtRest(
  scroller: RefObject<HTMLElement | null>,
  shown: unknown,
  tell: (view: RowsInView) => void,
) {
  const look = useEffectEvent(() => {
    const view = rowsInView(scroller.current!)
    if (view) tell(view)
  })
  // biome-ignore lint/correctness/useExhaustiveDependencies: other rows may be there now.
  useEffect(() => {
    const box = scroller.current!
    let cancel = after(pause, look)
    const ride = () => {
      cancel()
      cancel = after(pause, look)
    }
    box.addEventListener('scroll', ride, { passive: true })
    return () => {
      cancel()
      box.removeEventListener('scroll', ride)
    }
  }, [scroller, shown])
}

function rowsInView(scroller: HTMLElement): RowsInView | undefined {
  // Behind another page nothing is in view, and to lay it out would cost that page a frame.
  if (!scroller.checkVisibility()) return undefined
  const { top, bottom } = scroller.getBoundingClientRect()
  const places = [...scroller.querySelectorAll('[aria-posinset]')]
    .filter(row => {
      const { top: start, bottom: end } = row.getBoundingClientRect()
      return start < bottom && end > top
    })
    .map(row => Number(row.getAttribute('aria-posinset')))
  return places.length > 0 ? { first: places[0]! - 1, end: places.at(-1)! } : undefined
}
