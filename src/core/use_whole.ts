import { useEffect, useState } from 'react'
import { after } from '@/platform/time/timers'

/** In milliseconds: how long what is there waits for what belongs above it. */
const patience = 1_000

/**
 * Whether to show something that `isThere`: as soon as all is known that stands above it, or has been waited for. If
 * that came later, it would move what is below under somebody's finger.
 */
export function useWhole(isThere: boolean, isRestKnown: boolean): boolean {
  const [isShown, show] = useState(false)
  if (!isShown && isThere && isRestKnown) show(true)
  useEffect(() => (isThere ? after(patience, () => show(true)) : undefined), [isThere])
  return isShown
}
