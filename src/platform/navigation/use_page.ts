import { createContext, use, useEffect, useEffectEvent, useState } from 'react'
import type { Navigator } from './navigator'
import type { Guard, Page } from './page'

// One context for what never changes for a page and one for what changes with every move above it:
// with a single one, covering a page would draw each of its rows again.
export const PageContext = createContext<{ nav: Navigator; page: Page } | null>(null)
export const LifeContext = createContext({ isCurrent: true, isPainted: true })
export const FrameContext = createContext<HTMLElement | null>(null)

/** The navigator, and the page that the caller is part of. */
export function usePage() {
  const context = use(PageContext)
  if (!context) throw new Error('usePage outside the pages of a <Stack>')
  return context
}

/**
 * `isCurrent`: nothing lies over the page. `isPainted`: it can be seen, so animations, players and
 * clocks may run.
 */
export const useLife = () => use(LifeContext)

/** What arrives while the page can't be seen is drawn once it can be: until then, the phone is there for another page. */
export function useWhilePainted<T>(value: T): T {
  const { isPainted } = useLife()
  const [seen, setSeen] = useState(value)
  if (!isPainted) return seen
  if (seen !== value) setSeen(value)
  return value
}

/**
 * The element of the page: what floats over its content (a ready-made menu, dialog or tooltip) is
 * put in here, so that a page that comes later covers it. Null until the page is in the document.
 */
export const useFrame = () => use(FrameContext)

/** While there is a guard, Back and the swipe back ask it first. */
export function useGuard(guard: Guard | undefined) {
  const { nav, page } = usePage()
  const ask = useEffectEvent(() => guard?.() ?? true)
  const isGuarded = guard !== undefined
  useEffect(() => {
    if (isGuarded) return nav.guard(page, () => ask())
    return undefined
  }, [nav, page, isGuarded])
}
