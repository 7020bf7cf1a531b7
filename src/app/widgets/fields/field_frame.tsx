import type { ReactNode } from 'react'
import styles from './fields.module.css'

export interface FieldProps {
  label: string
  /** What is wrong with it, in place of `help`. */
  error?: string | undefined
  help?: string | undefined
  trailing?: ReactNode
}

interface FieldFrameProps extends FieldProps {
  id: string
  isFilled: boolean
  prefix?: string | undefined
  /** Of characters that the value may have. */
  count?: { used: number; max: number | undefined }
  children: ReactNode
}

/** What all fields look like; `children` is the control, and `describedBy` ties the line below to it. */
export function FieldFrame({
  id,
  label,
  error,
  help,
  trailing,
  isFilled,
  prefix,
  count,
  children,
}: FieldFrameProps) {
  return (
    <div className={styles.field} data-error={error !== undefined || undefined}>
      <div className={styles.box} data-filled={isFilled || undefined}>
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
        {count?.max && (
          <span aria-hidden="true">
            {count.used}/{count.max}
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
