import { type CSSProperties, type KeyboardEvent, useEffect, useEffectEvent, useRef } from 'react'
import { followGesture } from '@/platform/touch/gestures'
import { keySteps } from '../key_steps'
import styles from './span_handles.module.css'

export type Edge = 'start' | 'end'

interface SpanHandlesProps {
  /** The length of the whole strip below the handles. */
  total: number
  start: number
  end: number
  /** What each handle is called. */
  labels: Readonly<Record<Edge, string>>
  /** A place in words. */
  text: (place: number) => string
  begin?: () => void
  drag: (edge: Edge, place: number) => void
  finish?: () => void
}

const steps: Readonly<Record<string, number>> = { ...keySteps, PageDown: -10, PageUp: 10 }
const keyStep = 100_000
/** In pixels: as wide as a handle is seen. Closer ones lie over each other. */
const handleWidth = 14

/** The two edges of a stretch, to be dragged. It fills its place. */
export function SpanHandles(props: SpanHandlesProps) {
  const { total, start, end } = props
  const style = { '--start': start / total, '--end': end / total } as CSSProperties
  return (
    <div className={styles.span} style={style}>
      <Handle {...props} edge="start" />
      <Handle {...props} edge="end" />
    </div>
  )
}

function Handle({ edge, total, start, end, labels, text, ...events }: SpanHandlesProps & { edge: Edge }) {
  const places = { start, end }
  const value = places[edge]
  const handle = useRef<HTMLButtonElement>(null)
  const begin = useEffectEvent(() => events.begin?.())
  const drag = useEffectEvent((dragged: Edge, place: number) => events.drag(dragged, Math.round(place)))
  const finish = useEffectEvent(() => events.finish?.())
  /** Of two handles in one place, a finger means the one that it can pull away from the other. */
  const grasp = useEffectEvent((way: number, width: number) => {
    const areOne = ((end - start) / total) * width < handleWidth
    const grasped = areOne ? (way < 0 ? 'start' : 'end') : edge
    return { edge: grasped, place: places[grasped] }
  })

  useEffect(() => {
    const element = handle.current!
    let landedAt = 0
    let grasped: ReturnType<typeof grasp> | undefined
    return followGesture(element, {
      isPrompt: true,
      start([finger]) {
        landedAt = finger.clientX
        grasped = undefined
        begin()
      },
      move([finger]) {
        const way = finger.clientX - landedAt
        if (way === 0) return
        const width = element.parentElement!.clientWidth
        grasped ??= grasp(way, width)
        drag(grasped.edge, grasped.place + (way / width) * total)
      },
      end: () => finish(),
    })
  }, [total])

  const step = (event: KeyboardEvent) => {
    const by = steps[event.key]
    if (!by) return
    event.preventDefault()
    events.begin?.()
    events.drag(edge, value + by * keyStep)
    events.finish?.()
  }
  return (
    <button
      ref={handle}
      type="button"
      role="slider"
      className={styles[edge]}
      aria-label={labels[edge]}
      aria-valuemin={0}
      aria-valuemax={total}
      aria-valuenow={value}
      aria-valuetext={text(value)}
      onKeyDown={step}
    />
  )
}
