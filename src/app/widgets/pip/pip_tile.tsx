import { Maximize, Mic, MicOff, Video, VideoOff } from 'lucide-react'
import { type CSSProperties, type ReactNode, useEffect, useRef } from 'react'
import { useHandler } from '@/core/errors/react'
import { CloseIcon } from '@/core/icons/action_icons'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { Controller, controllerProvider } from '@/platform/container/container'
import { useOperations, useWatch } from '@/platform/container/react'
import { followGesture, unasked } from '@/platform/touch/gestures'
import { IconButton } from '../button/icon_button'
import styles from './pip_tile.module.css'

const tileTexts = texts({
  en: {
    expand: 'Expand',
    close: 'Close',
    end: 'End',
    leaveAir: 'Leave the air',
    micOn: 'Turn on the mic',
    micOff: 'Turn off the mic',
    cameraOn: 'Turn on camera',
    cameraOff: 'Turn off camera',
  },
  ru: {
    expand: 'Развернуть',
    close: 'Закрыть',
    end: 'Завершить',
    leaveAir: 'Покинуть эфир',
    micOn: 'Включить микрофон',
    micOff: 'Выключить микрофон',
    cameraOn: 'Включить камеру',
    cameraOff: 'Выключить камеру',
  },
})

/** The switch of this phone's microphone or camera. Without `toggle`, somebody else keeps it off. */
export interface MediaSwitch {
  isOn: boolean
  toggle: (() => unknown) | undefined
}

class TilePlace extends Controller<CSSProperties> {
  readonly put = (left: number, top: number) => {
    this.state = { '--left': `${left}px`, '--top': `${top}px` } as CSSProperties
  }
}

/** Where the member has put the tile. The next tile lies there, too, whatever it shows. */
const tilePlaceProvider = controllerProvider('tilePlace', () => new TilePlace({}), { keepAlive: true })

/** Where the tile may lie. */
export function PipRoom({ children }: { children: ReactNode }) {
  const room = useRef<HTMLDivElement>(null)
  useEffect(() => {
    const element = room.current!
    // A banner that comes above makes this room smaller, but must not push the tile down.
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

export interface PipTileProps {
  title: string
  view: ReactNode
  /** The tile has opened by itself: it is smaller, and begins there. */
  corner?: 'top' | 'bottom' | undefined
  open: (() => unknown) | null
  close: (() => unknown) | null
  /** What closing it means, for whoever is seen or heard by it. */
  closeAs?: 'close' | 'end' | 'leaveAir'
  microphone?: MediaSwitch | undefined
  camera?: MediaSwitch | undefined
}

/** Floats over the pages, and goes with the finger. */
export function PipTile({
  title,
  view,
  corner,
  open,
  close,
  closeAs = 'close',
  microphone,
  camera,
}: PipTileProps) {
  const t = useTexts(tileTexts)
  const tile = useRef<HTMLElement>(null)
  const openIt = useHandler(open ?? undefined)
  const closeIt = useHandler(close ?? undefined)
  const { put } = useOperations(tilePlaceProvider)
  // The tile may appear by itself, under a finger that meant something else.
  useEffect(() => unasked(tile.current), [])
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
        // The call or stream, and the tile with it, may have ended while the finger held it.
        if (!element.isConnected) return
        const { left, top } = element.getBoundingClientRect()
        put(left, top)
      },
    })
  }, [put])
  return (
    <section ref={tile} className={styles.tile} data-corner={corner} aria-label={title}>
      {view}
      {openIt && (
        <button type="button" className={styles.open} title={t.expand} aria-label={t.expand} onClick={openIt}>
          <Maximize size={20} aria-hidden="true" />
        </button>
      )}
      {closeIt && (
        <button
          type="button"
          className={styles.close}
          title={t[closeAs]}
          aria-label={t[closeAs]}
          onClick={closeIt}
        >
          <CloseIcon size={20} aria-hidden="true" />
        </button>
      )}
      {(microphone || camera) && (
        <div className={styles.sent}>
          {microphone && (
            <IconButton
              icon={microphone.isOn ? Mic : MicOff}
              size={20}
              label={microphone.isOn ? t.micOff : t.micOn}
              disabled={!microphone.toggle}
              onClick={microphone.toggle}
            />
          )}
          {camera && (
            <IconButton
              icon={camera.isOn ? Video : VideoOff}
              size={20}
              label={camera.isOn ? t.cameraOff : t.cameraOn}
              disabled={!camera.toggle}
              onClick={camera.toggle}
            />
          )}
        </div>
      )}
    </section>
  )
}
