import { Maximize } from 'lucide-react'
import { type ReactNode, useEffect, useRef } from 'react'
import { useHandler } from '@/core/errors/react'
import { CloseIcon } from '@/core/icons/action_icons'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { followGesture } from '@/platform/gestures'
import styles from './pip_tile.module.css'

const tileTexts = texts({
  en: { expand: 'Expand', close: 'Close' },
  ru: { expand: 'Развернуть', close: 'Закрыть' },
})

/** Where the tile may lie. It stays where the member has put it, also when it comes back. */
export function PipRoom({ children }: { children: ReactNode }) {
  const room = useRef<HTMLDivElement>(null)
  useEffect(() => {
    const element = room.current!
    // What comes and goes above takes room, but does not push.
    const measure = () => element.style.setProperty('--above', `${element.getBoundingClientRect().top}px`)
    const observer = new ResizeObserver(measure)
    observer.observe(element)
    return () => observer.disconnect()
  }, [])
  return (
    <div ref={room} className={styles.room}>
      {children}
    </div>
  )
}

interface PipTileProps {
  title: string
  view: ReactNode
  open: (() => unknown) | null
  close: (() => unknown) | null
}

/** Floats over the pages, and goes with the finger. */
export function PipTile({ title, view, open, close }: PipTileProps) {
  const t = useTexts(tileTexts)
  const tile = useRef<HTMLElement>(null)
  const openIt = useHandler(open ?? undefined)
  const closeIt = useHandler(close ?? undefined)
  useEffect(() => {
    const element = tile.current!
    const room = element.parentElement!
    let grip = { x: 0, y: 0 }
    return followGesture(element, {
      stopsScrolling: true,
      fits: () => true,
      start: ([finger]) => {
        const { left, top } = element.getBoundingClientRect()
        grip = { x: finger.clientX - left, y: finger.clientY - top }
      },
      move: ([finger]) => {
        // The style sheet keeps it within the screen.
        element.style.setProperty('--tile-x', `${finger.clientX - grip.x}px`)
        element.style.setProperty('--tile-y', `${finger.clientY - grip.y}px`)
      },
      end: () => {
        const { left, top } = element.getBoundingClientRect()
        room.style.setProperty('--left', `${left}px`)
        room.style.setProperty('--top', `${top}px`)
      },
    })
  }, [])
  return (
    <section ref={tile} className={styles.tile} aria-label={title}>
      {view}
      {openIt && (
        <button type="button" className={styles.open} title={t.expand} aria-label={t.expand} onClick={openIt}>
          <Maximize size={20} aria-hidden="true" />
        </button>
      )}
      {closeIt && (
        <button type="button" className={styles.close} title={t.close} aria-label={t.close} onClick={closeIt}>
          <CloseIcon size={20} aria-hidden="true" />
        </button>
      )}
    </section>
  )
}
