import type { ReactNode } from 'react'
import styles from './layout.module.css'

/**
 * A column for a form: a short one fills the screen, so that `margin-top: auto` sends its last button to the bottom,
 * and a long one scrolls.
 */
export function ScrollFill({ children }: { children: ReactNode }) {
  return (
    <div className={styles.scroller}>
      <div className={styles.column}>{children}</div>
    </div>
  )
}
