import {
  type CSSProperties,
  type KeyboardEvent,
  type MouseEvent,
  type ReactNode,
  useEffect,
  useEffectEvent,
  useLayoutEffect,
  useRef,
} from 'react'
import { followFingers } from '@/platform/touch/fingers'
import type { Zoom } from './zoom'
import styles from './zoom_view.module.css'

interface ZoomViewProps {
  /** Which piece of the picture is in the frame. It belongs to the screen, which reads and changes it, too. */
  zoom: Zoom
  label: string
  /** The picture's width to its height. */
  aspect: number
  /** The picture leaves no part of the frame empty. Otherwise it is seen whole at first. */
  covers?: boolean
  /** Neither fingers nor keys move the picture. */
  isStill?: boolean
  /** Called when fingers or keys have moved the picture, which may still glide to its new place. */
  onMoved?: () => void
  /** The picture itself, drawn to fill its box. */
  children: ReactNode
}

/** A thrown picture flies as far as it would have come in this time, in seconds. */
const flight = 0.15
/** How close a double tap brings the picture. */
const near = 3
const step = 0.1

const keys: Readonly<Record<string, (zoom: Zoom) => void>> = {
  ArrowLeft: zoom => zoom.drag(step, 0),
  ArrowRight: zoom => zoom.drag(-step, 0),
  ArrowUp: zoom => zoom.drag(0, step),
  ArrowDown: zoom => zoom.drag(0, -step),
  '+': zoom => zoom.grow(1.2),
  '=': zoom => zoom.grow(1.2),
  '-': zoom => zoom.grow(1 / 1.2),
}

/** A picture that fingers and keys move and zoom, without React drawing anything meanwhile. */
export function ZoomView({
  zoom,
  label,
  aspect,
  covers = false,
  isStill = false,
  onMoved,
  children,
}: ZoomViewProps) {
  const frame = useRef<HTMLDivElement>(null)
  const picture = useRef<HTMLDivElement>(null)
  const tell = useEffectEvent(() => onMoved?.())

  useLayoutEffect(() => {
    const [box, image] = [frame.current!, picture.current!]
    zoom.refresh = () => {
      zoom.fit(sizeOf(box), sizeOf(image))
      delete image.dataset.gliding
      place(image, zoom)
    }
    const observer = new ResizeObserver(zoom.refresh)
    observer.observe(box)
    observer.observe(image)
    return () => {
      zoom.refresh = () => {}
      observer.disconnect()
    }
  }, [zoom])

  useEffect(() => {
    const [box, image] = [frame.current!, picture.current!]
    if (isStill) return undefined
    return followFingers(box, {
      canDrag: () => covers || zoom.scale > 1,
      start: () => catchInFlight(image, zoom),
      move: (middle, by, growth) => {
        zoom.drag(by.x, by.y)
        zoom.grow(growth, middle.x, middle.y)
        place(image, zoom)
      },
      end: speed => {
        zoom.drag(speed.x * flight, speed.y * flight)
        glide(image, zoom)
        tell()
      },
    })
  }, [zoom, covers, isStill])

  const press = (event: KeyboardEvent) => {
    const change = keys[event.key]
    if (!change) return
    event.preventDefault()
    change(zoom)
    glide(picture.current!, zoom)
    onMoved?.()
  }

  const comeNear = ({ clientX, clientY }: MouseEvent) => {
    const { left, top, width, height } = frame.current!.getBoundingClientRect()
    const factor = zoom.scale > 1 ? 1 / zoom.scale : near
    zoom.grow(factor, (clientX - left) / width, (clientY - top) / height)
    glide(picture.current!, zoom)
    onMoved?.()
  }

  return (
    <div
      ref={frame}
      className={styles.frame}
      role="img"
      aria-label={label}
      data-still={isStill || undefined}
      {...(!isStill && { tabIndex: 0, onKeyDown: press, onDoubleClick: comeNear })}
    >
      <div
        ref={picture}
        className={styles.picture}
        data-covers={covers || undefined}
        style={{ '--aspect': aspect } as CSSProperties}
      >
        {children}
      </div>
    </div>
  )
}

/** The size of an element without any zoom, and not rounded: a square piece must come out square. */
function sizeOf(element: HTMLElement) {
  const { width, height } = getComputedStyle(element)
  return { width: Number.parseFloat(width), height: Number.parseFloat(height) }
}

function place(picture: HTMLElement, { region: { left, top }, scale }: Zoom) {
  picture.style.transform = `translate(${-100 * left * scale}%, ${-100 * top * scale}%) scale(${scale})`
}

/** Moves the picture to the nearest place where it may lie. */
function glide(picture: HTMLElement, zoom: Zoom) {
  zoom.settle()
  picture.dataset.gliding = ''
  place(picture, zoom)
}

function catchInFlight(picture: HTMLElement, zoom: Zoom) {
  if (picture.dataset.gliding === undefined) return
  const { width, height } = sizeOf(picture)
  const { a: scale, e: x, f: y } = new DOMMatrix(getComputedStyle(picture).transform)
  zoom.catchAt(-x / width / scale, -y / height / scale, scale)
  delete picture.dataset.gliding
  place(picture, zoom)
}
