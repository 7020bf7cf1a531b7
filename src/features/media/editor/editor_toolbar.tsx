import type { LucideIcon } from 'lucide-react'
import styles from './editor_toolbar.module.css'

interface ToolbarItem {
  icon: LucideIcon
  label: string
  /** Null when there is nothing to press for. */
  press: (() => void) | null
  /** Whether this item is in use, where always one of several is. */
  isChosen?: boolean
  /** What this item opens has changed the picture. */
  isChanged?: boolean
}

/** The tools side by side, in a row that scrolls when it is longer than the screen. */
export function EditorToolbar({ items }: { items: readonly ToolbarItem[] }) {
  return (
    <div className={styles.tools}>
      {items.map(({ icon: Icon, label, press, isChosen, isChanged }) => (
        <button
          key={label}
          type="button"
          disabled={!press}
          aria-pressed={isChosen}
          data-changed={isChanged || undefined}
          onClick={() => press?.()}
        >
          <Icon size={24} aria-hidden="true" />
          {label}
        </button>
      ))}
    </div>
  )
}
