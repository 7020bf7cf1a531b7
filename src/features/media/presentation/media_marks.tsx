import type { LucideIcon } from 'lucide-react'
import styles from './media_marks.module.css'

/** A short remark on a picture, such as how many there are. */
export function MediaBadge({ label, icon: Icon }: { label: string; icon?: LucideIcon }) {
  return (
    <span className={styles.badge}>
      {Icon && <Icon size={14} aria-hidden="true" />}
      <span>{label}</span>
    </span>
  )
}

/** What somebody wrote over a picture. Taps go through to that. */
export function MediaCaption({ text }: { text: string }) {
  return <p className={styles.caption}>{text}</p>
}
