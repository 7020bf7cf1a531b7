import { useEffectEvent, useLayoutEffect } from 'react'
import { usePage } from '@/platform/navigation/use_page'

/** What others may have held, and let grow old, before somebody opens it. */
export interface Opened {
  /** Reads it anew, unless it was asked for after that moment. */
  readSince(moment: number): void
}

/**
 * For the view of what is opened: members see what is so now, whoever else has an older copy. A view that is drawn in
 * advance says when its `turn` comes, and what has failed by then is asked for again.
 */
export function useOpened(thing: Opened, turn?: unknown) {
  const { page } = usePage()
  const read = useEffectEvent(() => thing.readSince(page.openedAt))
  // Before the screen shows an old failure.
  // biome-ignore lint/correctness/useExhaustiveDependencies: each turn asks
  useLayoutEffect(() => read(), [turn])
}
