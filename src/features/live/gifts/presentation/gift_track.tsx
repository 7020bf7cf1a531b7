/*
 * Paints a stream's progress on a canvas and runs a loop that moves it while the page is painted.
 * A new value restarts the effect, which slides from the share last drawn to the new one. For who
 * prefers stillness there is no loop, and a change of size paints it anew.
 */
import { useEffect, useRef } from 'react'
import { useLife } from '@/platform/navigation/use_page'
import { prefersStillness } from '@/platform/screen/motion'
import { after } from '@/platform/time/timers'
import styles from './gifts.module.css'
import { paintGiftTrack } from './paint_gift_track'

/** In milliseconds. */
const round = 4_800
const filling = 480
/** After each picture: so small a track moves smoothly enough, and each picture takes time from the stream. */
const rest = 50

interface GiftTrackProps {
  level: number
  /** From 0 to 1. */
  value: number
  label: string
}

/** How far a stream has come to its next level. */
export function GiftTrack({ level, value, label }: GiftTrackProps) {
  const canvas = useRef<HTMLCanvasElement>(null)
  // A ref outlives each run of the effect, so a change halfway through a slide goes on from there
  // without a jump.
  const shown = useRef(value)
  const { isPainted } = useLife()
  useEffect(() => {
    if (!isPainted) return undefined
    const element = canvas.current!
    const pen = element.getContext('2d')!
    const isStill = prefersStillness()
    const from = isStill ? value : shown.current
    const begun = performance.now()
    // Holds the way to cancel whatever is due next, a frame or a timer.
    let stop = () => {}
    const next = () => {
      const frame = requestAnimationFrame(paint)
      stop = () => cancelAnimationFrame(frame)
    }
    const paint = (now: number) => {
      const { clientWidth: width, clientHeight: height } = element
      const [wide, high] = [width, height].map(each => Math.round(each * devicePixelRatio))
      // Setting either size wipes the canvas, so it happens only on a change.
      if (element.width !== wide || element.height !== high) {
        element.width = wide!
        element.height = high!
      }
      pen.setTransform(devicePixelRatio, 0, 0, devicePixelRatio, 0, 0)
      // A frame's time can lie before `begun`, so the difference is kept from going below 0.
      // Halfway, the curve has covered 1 - 0.5³ = 0.875 of the distance: from 0.2 to 0.6, it
      // stands at 0.55.
      const way = Math.min(1, Math.max(0, now - begun) / filling)
      shown.current = from + (value - from) * (1 - (1 - way) ** 3)
      const phase = isStill ? undefined : (now % round) / round
      paintGiftTrack(pen, { width, height, level, filled: shown.current, phase })
      if (isStill) return
      if (way < 1) next()
      else stop = after(rest, next)
    }
    if (isStill) {
      // Nothing else would paint it anew on a phone that is turned.
      const observer = new ResizeObserver(() => paint(begun))
      // Observing reports the first size too, which brings the first picture.
      observer.observe(element)
      return () => observer.disconnect()
    }
    paint(begun)
    // Looks up `stop` only when clearing up, as each picture replaces it.
    return () => stop()
  }, [level, value, isPainted])
  return (
    <div
      className={styles.track}
      role="progressbar"
      aria-label={label}
      aria-valuenow={Math.round(value * 100)}
    >
      <canvas ref={canvas} />
    </div>
  )
}
