import { type CSSProperties, useRef } from 'react'
import styles from './editor_slider.module.css'
import { keySteps } from './key_steps'

interface EditorSliderProps {
  label: string
  min: number
  max: number
  value: number
  /** The value in words, for who cannot see the slider. */
  text: string
  change: (value: number) => void
  /** Its line is lit from the middle, which holds a finger that comes near; two taps bring it back there. */
  hasMiddle?: boolean
  /** By how much a key changes it, where a step of the slider is too small. */
  keyStep?: number
  disabled?: boolean
}

/** How near the middle a finger is held there, as a part of the whole way. */
const pull = 0.015

export function EditorSlider({
  label,
  min,
  max,
  value,
  text,
  change,
  hasMiddle,
  keyStep,
  disabled,
}: EditorSliderProps) {
  const middle = (min + max) / 2
  // Keys go in small steps: they would never leave the middle.
  const isByKey = useRef(false)
  const move = (next: number) => {
    const isHeld = hasMiddle && !isByKey.current && Math.abs(next - middle) <= pull * (max - min)
    change(isHeld ? middle : next)
  }
  return (
    <input
      type="range"
      className={styles.slider}
      disabled={disabled}
      data-middle={hasMiddle || undefined}
      aria-label={label}
      aria-valuetext={text}
      min={min}
      max={max}
      value={value}
      style={{ '--share': (value - min) / (max - min) } as CSSProperties}
      onPointerDown={() => {
        isByKey.current = false
      }}
      onKeyDown={event => {
        isByKey.current = true
        const by = keySteps[event.key]
        if (!by || keyStep === undefined) return
        event.preventDefault()
        change(Math.max(min, Math.min(max, value + by * keyStep)))
      }}
      onChange={event => move(event.currentTarget.valueAsNumber)}
      onDoubleClick={hasMiddle ? () => change(middle) : undefined}
    />
  )
}
