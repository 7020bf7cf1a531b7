import type { ReactNode } from 'react'
import styles from './spoken.module.css'

interface SpokenProps {
  /** The text is read out whenever it changes. */
  isNews?: boolean
  children: ReactNode
}

/** For those who listen to the screen: what others see by its place or its colour. */
export function Spoken({ isNews = false, children }: SpokenProps) {
  return (
    <span className={styles.spoken} role={isNews ? 'status' : undefined}>
      {children}
    </span>
  )
}
