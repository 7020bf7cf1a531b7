import type { ReactNode } from 'react'
import { countLetters } from '@/core/letters'
import styles from './fields.module.css'

export interface FieldProps {
  label: string
  /** What is wrong with the value, in place of `help`. */
  error?: string | undefined
  help?: string | undefined
  trailing?: ReactNode
}

interface FieldFrameProps extends FieldProps {
  id: string
  /** What the control shows. */
  text: string | undefined
  prefix?: string | undefined
  maxLength?: number | undefined
  countFrom?: number | undefined
  children: ReactNode
}

/** What all fields look like; `children` is the control, and `describedBy` ties the line below to it. */
export function FieldFrame({
  id,
  label,
  error,
  help,
  trailing,
  text = '',
  prefix,
  maxLength,
  countFrom = 0,
  children,
}: FieldFrameProps) {
  const letters = maxLength === undefined ? 0 : countLetters(text)
  return (
    <div className={styles.field} data-label={label} data-error={error !== undefined || undefined}>
      <div className={styles.box} data-label={label} data-filled={text !== '' || undefined}>
        {prefix && <span className={styles.prefix}>{prefix}</span>}
        {children}
        <label id={`${id}-label`} htmlFor={id} className={styles.label}>
          {label}
        </label>
        {trailing}
        {/* A legend is the one thing that can cut a gap into a border. */}
        <fieldset className={styles.outline} aria-hidden="true">
          <legend data-label={label} />
        </fieldset>
      </div>
      <div className={styles.below}>
        <p id={`${id}-below`} aria-live="polite">
          {error ?? help}
        </p>
        {maxLength !== undefined && letters >= countFrom && (
          <span aria-hidden="true">
            {letters}/{maxLength}
          </span>
        )}
      </div>
    </div>
  )
}

export const describedBy = (id: string, error: string | undefined) => ({
  id,
  'aria-describedby': `${id}-below`,
  'aria-invalid': error !== undefined || undefined,
})
