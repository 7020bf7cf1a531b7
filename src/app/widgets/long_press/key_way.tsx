import type { LucideIcon } from 'lucide-react'
import styles from './key_way.module.css'

interface KeyWayProps {
  icon: LucideIcon
  label: string
  onClick: () => void
}

/**
 * Opens what a finger gets by resting on the thing around, where a press does something else. Only whoever uses keys or
 * listens comes to it. The parent has a `position`.
 */
export function KeyWay({ icon: Icon, label, onClick }: KeyWayProps) {
  return (
    <button type="button" className={styles.way} title={label} aria-label={label} onClick={onClick}>
      <Icon size={22} aria-hidden="true" />
    </button>
  )
}
