import type { CSSProperties } from 'react'
import styles from './editor_slider.module.css'

interface EditorSliderProps {
  label: string
  min: number
  max: number
  value: number
  /** The value in words, for who cannot see the slider. */
  text: string
  change: (value: number) => void
  /** Its line is lit from the middle, and two taps bring it back there. */
  hasMiddle?: boolean
  disabled?: boolean
}

export function EditorSlider({
  label,
  min,
  max,
  value,
  text,
  change,
  hasMiddle,
  disabled,
}: EditorSliderProps) {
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
      onChange={event => change(event.currentTarget.valueAsNumber)}
      onDoubleClick={hasMiddle ? () => change((min + max) / 2) : undefined}
    />
  )
}
