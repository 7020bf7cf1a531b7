import { Check } from 'lucide-react'
import styles from './segments.module.css'

interface SegmentsProps<T> {
  /** What is chosen here, for screen readers. */
  label: string
  options: readonly { value: T; label: string }[]
  /** None is chosen when absent. */
  value: T | undefined
  /** Hears of every tap, also on the chosen one. */
  onChanged: (value: T) => void
  disabled?: boolean
}

/** A few short options side by side. */
export function Segments<T>({ label, options, value, onChanged, disabled }: SegmentsProps<T>) {
  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset would bring a border and a size of its own
    <div role="group" aria-label={label} className={styles.segments}>
      {options.map(option => (
        <button
          key={option.label}
          type="button"
          aria-pressed={option.value === value}
          disabled={disabled}
          onClick={() => onChanged(option.value)}
        >
          {option.value === value && <Check size={18} aria-hidden="true" />}
          {option.label}
        </button>
      ))}
    </div>
  )
}
