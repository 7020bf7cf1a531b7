import { useEffectEvent, useLayoutEffect } from 'react'
import { usePage } from '@/platform/navigation/use_page'

/** What others may have held, and let grow old, before somebody opens it. */
export interface Opened {
  /** Reads it anew, unless it was asked for after that moment. */
  readSince(moment: number): void
}

/**
 * For the view of what is opened: members see what is so now, whoever else has an older copy. With `isOpen` it can be
 * drawn before its turn has come.
 */
export function useOpened(thing: Opened, isOpen = true) {
  const { page } = usePage()
  const read = useEffectEvent(() => thing.readSince(page.openedAt))
  // Before the screen shows an old failure.
  useLayoutEffect(() => {
    if (isOpen) read()
  }, [isOpen])
}
