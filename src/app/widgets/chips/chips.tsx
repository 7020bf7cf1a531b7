import type { ReactNode } from 'react'
import { CloseIcon } from '@/core/icons/action_icons'
import styles from './chips.module.css'

/** What was chosen, side by side. On one line they are drawn to the side when there are many. */
export function Chips({ onOneLine, children }: { onOneLine?: boolean; children: ReactNode }) {
  return (
    <ul className={styles.chips} data-line={onOneLine || undefined}>
      {children}
    </ul>
  )
}

interface ChipProps {
  children: ReactNode
  /** What a tap does, for who cannot see the cross. */
  removeLabel: string
  onRemove: () => void
  disabled?: boolean
}

export function Chip({ children, removeLabel, onRemove, disabled }: ChipProps) {
  return (
    <li>
      <button type="button" data-touch-target aria-label={removeLabel} disabled={disabled} onClick={onRemove}>
        {children}
        <CloseIcon size={16} aria-hidden="true" />
      </button>
    </li>
  )
}
