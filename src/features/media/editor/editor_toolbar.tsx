import type { LucideIcon } from 'lucide-react'
import styles from './editor_toolbar.module.css'

interface EditorToolbarProps {
  /** `press`: null when there is nothing to press for. */
  items: readonly { icon: LucideIcon; label: string; press: (() => void) | null }[]
}

/** The tools side by side, in a row that scrolls when it is longer than the screen. */
export function EditorToolbar({ items }: EditorToolbarProps) {
  return (
    <div className={styles.tools}>
      {items.map(({ icon: Icon, label, press }) => (
        <button key={label} type="button" disabled={!press} onClick={() => press?.()}>
          <Icon size={24} aria-hidden="true" />
          {label}
        </button>
      ))}
    </div>
  )
}
