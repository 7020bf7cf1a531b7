import { useEffect, useReducer } from 'react'
import { useLife } from '@/platform/navigation/use_page'
import { after } from '@/platform/time/timers'

/** How long something lasts by now, in milliseconds. While it is on the screen, the view is drawn anew each second. */
export function useRunningTime(since: Date): number {
  const { isPainted } = useLife()
  const [, redraw] = useReducer(draws => draws + 1, 0)
  const length = Math.max(0, Date.now() - since.getTime())
  // Every drawing waits for the next second.
  useEffect(() => (isPainted ? after(1_000 - (length % 1_000), redraw) : undefined))
  return length
}
