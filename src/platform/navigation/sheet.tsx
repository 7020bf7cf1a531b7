import { type ReactNode, useEffect, useLayoutEffect, useRef } from 'react'
import { whenScrollRests } from '../touch/scroll_rest'
import css from './navigation.module.css'
import { usePage } from './use_page'

/**
 * A bottom sheet that the browser itself drags: the panel lies below an empty screen in a scroller
 * that snaps to either, so a finger moves it without a line of script.
 */
export function Sheet({ children }: { children: ReactNode }) {
  const { nav, page } = usePage()
  const scroller = useRef<HTMLDivElement>(null)
  const panel = useRef<HTMLDivElement>(null)

  useLayoutEffect(() => {
    scroller.current!.scrollTop = scroller.current!.scrollHeight
    if (!panel.current!.contains(document.activeElement)) panel.current!.focus({ preventScroll: true })
  }, [])
  useEffect(() => {
    const element = scroller.current!
    const end = new AbortController()
    const options = { passive: true, signal: end.signal }
    const isUp = () => element.scrollTop + element.clientHeight > element.scrollHeight - 2
    // The browser scrolls by itself, too, to show what has the focus or is asked for: only a pull takes the sheet down.
    let isPulled = false
    const touched = ({ type }: Event) => {
      isPulled = type !== 'touchstart' || !isUp()
    }
    for (const type of ['touchstart', 'touchmove', 'wheel']) element.addEventListener(type, touched, options)
    const scrolled = () => {
      if (!isPulled) element.scrollTop = element.scrollHeight
    }
    element.addEventListener('scroll', scrolled, options)
    const settled = () => {
      if (isUp()) isPulled = false
      if (element.scrollTop > 1) return
      nav.dismiss(page)
      // A guard keeps the sheet open.
      if (page.phase !== 'leaving') element.scrollTo({ top: element.scrollHeight, behavior: 'smooth' })
    }
    const stopWaiting = whenScrollRests(element, settled)
    return () => {
      end.abort()
      stopWaiting()
    }
  }, [nav, page])

  return (
    <>
      <div className={css.shade} data-moves>
        <i />
      </div>
      <div className={css.scroller} ref={scroller}>
        <button
          className={css.gap}
          type="button"
          tabIndex={-1}
          aria-hidden
          onClick={() => nav.dismiss(page)}
        />
        <div className={css.slot}>
          <div
            ref={panel}
            className={css.panel}
            data-moves
            role="dialog"
            aria-modal
            aria-labelledby={page.titleId}
            // biome-ignore lint/a11y/noNoninteractiveTabindex: the arrow keys scroll it
            tabIndex={0}
            // Only words alone need that: where there is anything else to stop at, Tab stops there.
            onFocus={({ target, currentTarget }) => {
              currentTarget.tabIndex = target === currentTarget ? 0 : -1
            }}
          >
            <i className={css.handle} />
            {children}
          </div>
        </div>
      </div>
    </>
  )
}
