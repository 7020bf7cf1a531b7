import { type CSSProperties, type KeyboardEvent, useEffect, useEffectEvent, useRef } from 'react'
import { followGesture } from '@/platform/touch/gestures'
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

const keySteps: Readonly<Record<string, number>> = {
  ArrowLeft: -1,
  ArrowDown: -1,
  ArrowRight: 1,
  ArrowUp: 1,
  PageDown: -10,
  PageUp: 10,
}
const keyStep = 100_000

/** The two edges of a stretch, to be dragged. It fills its place. */
export function SpanHandles(props: SpanHandlesProps) {
  const { total, start, end } = props
  const style = { '--start': start / total, '--end': end / total } as CSSProperties
  return (
    <div className={styles.span} style={style}>
      <Handle {...props} edge="start" value={start} />
      <Handle {...props} edge="end" value={end} />
    </div>
  )
}

function Handle({
  edge,
  value,
  total,
  labels,
  text,
  ...events
}: SpanHandlesProps & { edge: Edge; value: number }) {
  const handle = useRef<HTMLButtonElement>(null)
  const begin = useEffectEvent(() => events.begin?.())
  const drag = useEffectEvent((place: number) => events.drag(edge, place))
  const finish = useEffectEvent(() => events.finish?.())
  const now = useEffectEvent(() => value / total)

  useEffect(() => {
    const element = handle.current!
    let landed = { x: 0, share: 0 }
    return followGesture(element, {
      isPrompt: true,
      start([finger]) {
        landed = { x: finger.clientX, share: now() }
        begin()
      },
      move([finger]) {
        const way = (finger.clientX - landed.x) / element.parentElement!.clientWidth
        drag(Math.round((landed.share + way) * total))
      },
      end: () => finish(),
    })
  }, [total])

  const step = (event: KeyboardEvent) => {
    const by = keySteps[event.key]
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
