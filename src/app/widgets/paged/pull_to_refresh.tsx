import { RefreshCw } from 'lucide-react'
import { type PointerEvent, type ReactNode, type RefObject, use, useEffect, useRef, useState } from 'react'
import { useUserActions } from '@/core/errors/react'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { PageContext } from '@/platform/navigation/use_page'
import { Spinner } from '../button/button'
import styles from './paged.module.css'

const pullTexts = texts({
  en: { refresh: 'Refresh' },
  ru: { refresh: 'Обновить' },
})

/** How far the finger must go, in pixels. */
const enough = 96

interface PullToRefreshProps {
  refresh: () => Promise<unknown>
  scroller: RefObject<HTMLDivElement | null>
  children: ReactNode
}

/**
 * A scroller whose content refreshes when it is pulled down at its top, or by a button that the keyboard finds there.
 * In a sheet the same finger pulls the sheet down.
 */
export function PullToRefresh({ refresh, scroller, children }: PullToRefreshProps) {
  const t = useTexts(pullTexts)
  const { runUserAction } = useUserActions()
  const [isBusy, setIsBusy] = useState(false)
  const button = useRef<HTMLButtonElement>(null)
  const isInSheet = use(PageContext)?.page.kind === 'sheet'
  const finger = useRef<{ x: number; y: number; pulls: boolean }>(undefined)

  const run = async () => {
    setIsBusy(true)
    try {
      await runUserAction(refresh)
    } finally {
      setIsBusy(false)
    }
  }
  const follow = (distance: number) => {
    const { style, dataset } = button.current!
    style.setProperty('--pulled', String(Math.min(distance / enough, 1.3)))
    if (distance > 0) dataset.pulled = ''
    else delete dataset.pulled
  }

  const down = ({ isPrimary, pointerType, clientX: x, clientY: y }: PointerEvent) => {
    if (!isPrimary) return
    const mayPull = pointerType !== 'mouse' && !isBusy && !isInSheet && scroller.current!.scrollTop <= 0
    finger.current = mayPull ? { x, y, pulls: false } : undefined
  }
  const move = (event: PointerEvent) => {
    const first = finger.current
    if (!first) return
    const [dx, dy] = [event.clientX - first.x, event.clientY - first.y]
    if (!first.pulls) {
      if (Math.hypot(dx, dy) <= 8) return
      if (dy < Math.abs(dx)) {
        finger.current = undefined
        return
      }
      first.pulls = true
      event.currentTarget.setPointerCapture(event.pointerId)
    }
    follow(Math.max(0, dy))
  }
  const end = (event: PointerEvent) => {
    const first = finger.current
    finger.current = undefined
    if (!first?.pulls) return
    follow(0)
    if (event.type === 'pointerup' && event.clientY - first.y >= enough) void run()
  }

  useEffect(() => {
    // Chromium alone knows `pan-down`: elsewhere the finger is taken from the browser as it goes.
    if (CSS.supports('touch-action', 'pan-down')) return
    const box = scroller.current!
    const take = (event: TouchEvent) => {
      const first = finger.current
      const touch = event.touches[0]!
      if (first && touch.clientY - first.y > Math.abs(touch.clientX - first.x)) event.preventDefault()
    }
    box.addEventListener('touchmove', take, { passive: false })
    return () => box.removeEventListener('touchmove', take)
  }, [scroller])

  return (
    <div
      className={styles.pull}
      onPointerDown={down}
      onPointerMove={move}
      onPointerUp={end}
      onPointerCancel={end}
    >
      <button
        ref={button}
        type="button"
        className={styles.refresh}
        aria-label={t.refresh}
        aria-busy={isBusy}
        onClick={() => isBusy || run()}
      >
        {isBusy ? <Spinner size={24} stroke={2.5} /> : <RefreshCw size={24} aria-hidden="true" />}
      </button>
      <div
        ref={scroller}
        className={`${styles.scroller} ${isInSheet ? styles.inSheet : ''}`}
        data-top={isInSheet ? undefined : ''}
        onScroll={isInSheet ? undefined : noteTop}
      >
        {children}
      </div>
    </div>
  )
}

/** At the top, a finger that goes down belongs to the page and not to the browser: the style sheet says so. */
function noteTop({ currentTarget: { dataset, scrollTop } }: { currentTarget: HTMLElement }) {
  if (scrollTop <= 0) dataset.top = ''
  else delete dataset.top
}
