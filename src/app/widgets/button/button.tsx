import type { ComponentProps, ReactNode } from 'react'
import { useHandler } from '@/core/errors/react'
import styles from './button.module.css'

interface ButtonProps extends ComponentProps<'button'> {
  kind?: 'filled' | 'outlined' | 'text'
  icon?: ReactNode
  /** Shows a spinner in place of the label and takes no press. */
  busy?: boolean
  /** As wide as its label and 40 high, for rows and cards. */
  compact?: boolean
}

export function Button({
  kind = 'filled',
  icon,
  busy,
  compact,
  disabled,
  onClick,
  children,
  ...rest
}: ButtonProps) {
  return (
    <button
      type="button"
      {...rest}
      className={`${styles.button} ${styles[kind]} ${compact ? styles.compact : ''}`}
      data-touch-target={compact || undefined}
      disabled={disabled || busy}
      aria-busy={busy || undefined}
      onClick={useHandler(onClick)}
    >
      {/* The label keeps its place under the spinner, so that the button keeps its width and its name. */}
      <span className={styles.label} data-busy={busy || undefined}>
        {icon}
        {icon && children && <i />}
        {children}
      </span>
      {busy && <ButtonSpinner />}
    </button>
  )
}

export function ButtonSpinner() {
  return <Spinner size={18} stroke={2} />
}

/** A turning arc; it stands still for people who ask for less motion. */
export function Spinner({ size, stroke }: { size: number; stroke: number }) {
  return (
    <svg
      className={styles.spinner}
      width={size}
      height={size}
      viewBox={`0 0 ${size} ${size}`}
      aria-hidden="true"
    >
      <circle
        cx={size / 2}
        cy={size / 2}
        r={(size - stroke) / 2}
        pathLength={100}
        strokeWidth={stroke}
        strokeDasharray="70 30"
      />
    </svg>
  )
}
