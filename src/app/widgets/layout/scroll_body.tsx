import type { ReactNode, Ref } from 'react'
import styles from './layout.module.css'

/** What lies below the bar of a screen with a few sections, such as the settings. */
export function ScrollBody({ ref, children }: { ref?: Ref<HTMLDivElement>; children: ReactNode }) {
  return (
    <div ref={ref} className={styles.body}>
      {children}
    </div>
  )
}
