import {
  type ReactNode,
  type RefObject,
  useEffect,
  useEffectEvent,
  useLayoutEffect,
  useRef,
  useState,
} from 'react'
import { followPinch, type Point } from '@/platform/touch/pinch'
import styles from './pinch_zoom.module.css'

interface PinchZoomProps {
  /** Which picture it is. With another one in its place, a zoom ends. */
  imageKey: string
  /** What lies over the picture and gets the fingers in its place. */
  under?: RefObject<HTMLElement | null> | undefined
  /** The picture in its place. */
  children: ReactNode
  /** The picture to look at from near; it fills its box. */
  zoomed: () => ReactNode
  onZoomChanged?: (isZoomed: boolean) => void
}

/** Two fingers lift a picture out of its place, above everything; let go, it glides back. */
export function PinchZoom({ imageKey, under, children, zoomed, onZoomChanged }: PinchZoomProps) {
  const place = useRef<HTMLDivElement>(null)
  const layer = useRef<HTMLDivElement>(null)
  const picture = useRef<HTMLDivElement>(null)
  const transform = useRef('')
  const [near, setNear] = useState<ReactNode>()
  const build = useEffectEvent(zoomed)
  const tell = useEffectEvent((isZoomed: boolean) => onZoomChanged?.(isZoomed))

  // biome-ignore lint/correctness/useExhaustiveDependencies: another picture ends the zoom of the last one
  useEffect(() => {
    let anchor: Point = { x: 0, y: 0 } // of the picture, under the fingers
    let isHeld = false
    const box = place.current!
    const letGo = () => {
      if (isHeld) tell(false)
      isHeld = false
    }
    const stop = followPinch(under?.current ?? box, {
      start: middle => {
        const { left, top } = boxOf(box)
        anchor = { x: middle.x - left, y: middle.y - top }
        transform.current = ''
        isHeld = true
        setNear(build())
        tell(true)
      },
      move: (middle, wanted) => {
        const { left, top } = boxOf(box)
        const scale = Math.max(1, Math.min(3, wanted))
        const x = middle.x - left - anchor.x * scale
        const y = middle.y - top - anchor.y * scale
        transform.current = `translate(${x}px, ${y}px) scale(${scale})`
        if (picture.current) picture.current.style.transform = transform.current
      },
      end: () => {
        letGo()
        if (!layer.current) return setNear(undefined)
        layer.current.dataset.returning = ''
        picture.current!.style.transform = ''
        const glides = layer.current.getAnimations({ subtree: true }).map(glide => glide.finished)
        void Promise.allSettled(glides).then(() => isHeld || setNear(undefined))
      },
    })
    return () => {
      stop()
      letGo()
      setNear(undefined)
    }
  }, [imageKey, under])

  useLayoutEffect(() => {
    if (near === undefined) return
    const { left, top, width, height } = boxOf(place.current!)
    delete layer.current!.dataset.returning
    if (!layer.current!.matches(':popover-open')) layer.current!.showPopover()
    Object.assign(picture.current!.style, {
      left: `${left}px`,
      top: `${top}px`,
      width: `${width}px`,
      height: `${height}px`,
      transform: transform.current,
    })
  }, [near])

  return (
    <div ref={place} className={styles.place} data-lifted={near !== undefined || undefined}>
      {children}
      {near !== undefined && (
        // "manual": any other popover would listen for Back.
        <div ref={layer} popover="manual" className={styles.layer} aria-hidden="true">
          <div ref={picture} className={styles.near}>
            {near}
          </div>
        </div>
      )}
    </div>
  )
}

/** The box of the picture, not of its place, which may have no height. */
const boxOf = (place: HTMLElement) => place.firstElementChild!.getBoundingClientRect()
