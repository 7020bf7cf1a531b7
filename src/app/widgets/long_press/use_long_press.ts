import { type RefObject, useEffectEvent, useLayoutEffect } from 'react'
import { followGesture } from '@/platform/touch/gestures'

/**
 * Runs when a finger rests on the element, or a mouse or the keyboard asks for its menu. Null while there is nothing
 * to open.
 */
export function useLongPress(target: RefObject<HTMLElement | null>, run: (() => void) | null) {
  const start = useEffectEvent(() => run?.())
  const isPossible = run !== null
  // Not after the next frame: a key may have waited for this row.
  useLayoutEffect(() => {
    if (isPossible) return followGesture(target.current!, { holds: true, start: () => start(), end() {} })
    return undefined
  }, [target, isPossible])
}
