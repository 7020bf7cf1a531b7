import { useEffect, useReducer } from 'react'
import { formatMinutesSeconds } from '@/core/l10n/time_formats'
import { useLife } from '@/platform/navigation/use_page'
import { after } from '@/platform/time/timers'

/** How long both have talked. */
export function CallClock({ since }: { since: Date }) {
  const { isPainted } = useLife()
  const [, redraw] = useReducer(draws => draws + 1, 0)
  const length = Math.max(0, Date.now() - since.getTime())
  // Every drawing waits for the next second.
  useEffect(() => (isPainted ? after(1_000 - (length % 1_000), redraw) : undefined))
  return <time>{formatMinutesSeconds(length)}</time>
}
