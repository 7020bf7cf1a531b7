import type { LucideIcon } from 'lucide-react'
import type { ComponentProps } from 'react'
import { useHandler } from '@/core/errors/react'
import { ButtonSpinner } from './button'
import styles from './button.module.css'

interface IconButtonProps extends Omit<ComponentProps<'button'>, 'children'> {
  /** What it does: the name for screen readers, and the hint under a resting mouse. */
  label: string
  icon: LucideIcon
  size?: number
  /** Turns, and takes no press. */
  busy?: boolean
}

export function IconButton({ label, icon: Icon, size = 24, busy, onClick, ...rest }: IconButtonProps) {
  return (
    <button
      type="button"
      title={label}
      aria-label={label}
      {...rest}
      {...(busy && { disabled: true, 'aria-busy': true })}
      className={styles.icon}
      onClick={useHandler(onClick)}
    >
      {busy ? <ButtonSpinner /> : <Icon size={size} aria-hidden="true" />}
    </button>
  )
}
