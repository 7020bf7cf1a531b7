import { Maximize } from 'lucide-react'
import { type CSSProperties, type ReactNode, useEffect, useRef } from 'react'
import { useHandler } from '@/core/errors/react'
import { CloseIcon } from '@/core/icons/action_icons'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { Controller, controllerProvider } from '@/platform/container/container'
import { useOperations, useWatch } from '@/platform/container/react'
import { followGesture } from '@/platform/gestures'
import styles from './pip_tile.module.css'

const tileTexts = texts({
  en: { expand: 'Expand', close: 'Close' },
  ru: { expand: 'Развернуть', close: 'Закрыть' },
})

class TilePlace extends Controller<CSSProperties> {
  readonly put = (left: number, top: number) => {
    this.state = { '--left': `${left}px`, '--top': `${top}px` } as CSSProperties
  }
}

/** Where the member has put the tile: also the next one lies there, whatever it shows. */
const tilePlaceProvider = controllerProvider('tilePlace', () => new TilePlace({}), { keepAlive: true })

/** Where the tile may lie. */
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
    <div ref={room} className={styles.room} style={useWatch(tilePlaceProvider)}>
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
  const { put } = useOperations(tilePlaceProvider)
  useEffect(() => {
    const element = tile.current!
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
        // What it shows may have ended under the finger.
        if (!element.isConnected) return
        const { left, top } = element.getBoundingClientRect()
        put(left, top)
      },
    })
  }, [put])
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
