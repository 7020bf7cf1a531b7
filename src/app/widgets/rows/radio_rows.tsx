/*
 * Draws a group of native radio inputs, each in the icon place of a `Row` and labelled by its
 * option's title. Which one is marked follows from `value` alone. A tap passes the option's value
 * to `onChanged`, and the mark moves once the parent hands that value back.
 */
import { type ReactNode, useId } from 'react'
import { useHandler } from '@/core/errors/react'
import { Row, subtitleId } from './row'
import styles from './rows.module.css'

interface RadioRowsProps<T> {
  /** What is chosen here, for screen readers. */
  label: string
  /**
   * Values are compared with `===`, so an object counts as chosen only when it is the very same
   * one.
   */
  options: readonly { value: T; title: string; subtitle?: string; trailing?: ReactNode }[]
  /** None of the rows is chosen when absent. */
  value: T | undefined
  onChanged: (value: T) => unknown
}

/** Rows of which one is chosen. */
export function RadioRows<T>({ label, options, value, onChanged }: RadioRowsProps<T>) {
  const group = useId()
  const change = useHandler(onChanged)!
  return (
    <div role="radiogroup" aria-label={label}>
      {options.map((option, i) => {
        // Ties input, label and subtitle together: the second option gets `${group}-1`, its
        // subtitle `${group}-1-more`. As the key too, it binds a row to its position, not its
        // value.
        const id = `${group}-${i}`
        const control = (
          <input
            id={id}
            type="radio"
            name={group}
            className={styles.radio}
            checked={option.value === value}
            aria-describedby={option.subtitle && subtitleId(id)}
            onChange={() => change(option.value)}
          />
        )
        return (
          <Row
            key={id}
            id={id}
            title={option.title}
            subtitle={option.subtitle}
            icon={control}
            trailing={option.trailing}
          >
            <label htmlFor={id} className={styles.action}>
              {option.title}
            </label>
          </Row>
        )
      })}
    </div>
  )
}
