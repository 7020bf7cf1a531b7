import type { ReactNode } from 'react'
import styles from './layout.module.css'

/** What lies below the bar of a screen with a few sections, such as the settings. */
export function ScrollBody({ children }: { children: ReactNode }) {
  return <div className={styles.body}>{children}</div>
}
