import { useLayoutEffect, useRef } from 'react'

const isInUse = (element: Element) =>
  element.isConnected && !element.matches(':disabled') && !element.closest('[inert]')

/** What is left empty may not even be laid out, and takes no focus then. */
const mayHaveFocus = (element: Element) => isInUse(element) && element.getClientRects().length > 0

/** A question that has the focus itself: screen readers then say what it asks. */
const question = '[role="alertdialog"][tabindex]'

/** They have the focus only because what had it is gone. */
const standIns = new WeakSet<Element>()

/** Nothing that was chosen has the focus: what comes in the place of a button that is gone may take it. */
export const isFocusLost = () => {
  const { activeElement, body } = document
  return !activeElement || activeElement === body || standIns.has(activeElement)
}

/** Whatever is focused and can still be used keeps it: a field of this page, the bar of the tabs. */
const isFree = () => {
  const focused = document.activeElement
  return !focused || focused === document.body || !isInUse(focused)
}

/**
 * The keyboard's focus goes into the page that comes on top, and back to where it was when that closes. When what has
 * it disappears, or can't be pressed any more, it goes to the nearest thing around that is left: whoever uses keys or
 * listens would else begin at the top of the page.
 */
export function useFocus(frame: HTMLElement | null, hasFocus: boolean) {
  /** The element that had the focus last in this page, and all that is around it, from the inside. */
  const trail = useRef<readonly HTMLElement[]>([])
  /** A finger has brought the focus there: no ring tells of it, nor later, when the member comes back from a field. */
  const isQuiet = useRef(false)
  useLayoutEffect(() => {
    if (!frame || !hasFocus) return
    let standIn: HTMLElement | undefined
    const give = () => {
      if (!(isFree() || document.activeElement === standIn)) return
      const target = trail.current.find(mayHaveFocus) ?? frame.querySelector<HTMLElement>(question) ?? frame
      if (target === document.activeElement) return
      standIn = target === trail.current[0] ? undefined : target
      if (standIn && !standIn.hasAttribute('tabindex')) makeFocusable(standIn)
      target.focus({ preventScroll: true, ...(isQuiet.current && { focusVisible: false }) })
    }
    const follow = ({ target }: FocusEvent) => {
      // Whoever heard of it first may have passed the focus on, and that is told of earlier.
      if (target === standIn || target !== document.activeElement) return
      standIn = undefined
      isQuiet.current = !(target as Element).matches(':focus-visible')
      trail.current = frame.contains(target as Node)
        ? around(target as HTMLElement, frame)
        : [target as HTMLElement]
    }
    /** The phone's keyboard was put away, and with it the focus, although the field could still have it. */
    const forget = () => {
      if (document.activeElement === document.body && trail.current[0] && isInUse(trail.current[0]))
        trail.current = []
    }
    let next = 0
    const look = () => {
      if (trail.current.length === 0 || !(isFree() || document.activeElement === standIn)) return
      cancelAnimationFrame(next)
      next = requestAnimationFrame(() => {
        forget()
        if (trail.current.length > 0) give()
      })
    }
    give()
    // A press beside a popup closes it first, and then takes the focus away.
    const again = requestAnimationFrame(give)
    document.addEventListener('focusin', follow)
    document.addEventListener('focusout', look)
    // Not every browser tells when the focus goes with its element.
    const changes = new MutationObserver(look)
    const kinds = { childList: true, subtree: true, attributeFilter: ['disabled'] }
    changes.observe(document.body, kinds)
    return () => {
      cancelAnimationFrame(again)
      cancelAnimationFrame(next)
      document.removeEventListener('focusin', follow)
      document.removeEventListener('focusout', look)
      changes.disconnect()
      forget()
    }
  }, [frame, hasFocus])
}

/** The element can have the focus until it loses that, and does not show it. */
function makeFocusable(element: HTMLElement) {
  element.tabIndex = -1
  element.style.outline = 'none'
  standIns.add(element)
  const end = () => {
    standIns.delete(element)
    element.removeAttribute('tabindex')
    element.style.outline = ''
  }
  element.addEventListener('blur', end, { once: true })
}

function around(element: HTMLElement, frame: HTMLElement) {
  const found = [element]
  for (let next = element.parentElement; next && next !== frame; next = next.parentElement) found.push(next)
  return found
}
