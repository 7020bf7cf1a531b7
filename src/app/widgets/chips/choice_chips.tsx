import styles from './chips.module.css'

interface ChoiceChipsProps<T> {
  /** What is chosen here, for screen readers. */
  label: string
  options: readonly { value: T; label: string }[]
  value: T
  onChanged: (value: T) => void
}

/** Several lists or views, of which one is shown. They are drawn to the side where there is no room for all. */
export function ChoiceChips<T>({ label, options, value, onChanged }: ChoiceChipsProps<T>) {
  return (
    <ul className={styles.chips} data-line aria-label={label}>
      {options.map(option => (
        <li key={option.label}>
          <button
            type="button"
            data-touch-target
            aria-pressed={option.value === value}
            onClick={() => onChanged(option.value)}
          >
            {option.label}
          </button>
        </li>
      ))}
    </ul>
  )
}
