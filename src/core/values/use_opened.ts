import { useEffectEvent, useLayoutEffect } from 'react'
import { usePage } from '@/platform/navigation/use_page'

/** A thing that others may have loaded, and let grow old, before somebody opens its page. */
export interface Opened {
  /** Reads the thing anew, unless it was asked for after that moment. */
  readSince(moment: number): void
}

/**
 * For the view of what is opened: members see what is so now, whoever else has an older copy. A view that is drawn in
 * advance says when its `turn` comes, and what has failed by then is asked for again.
 */
export function useOpened(thing: Opened, turn?: unknown) {
  const { page } = usePage()
  const read = useEffectEvent(() => thing.readSince(page.openedAt))
  // In a layout effect, so that the screen does not show an old failure first.
  // biome-ignore lint/correctness/useExhaustiveDependencies: each turn asks
  useLayoutEffect(() => read(), [turn])
}
