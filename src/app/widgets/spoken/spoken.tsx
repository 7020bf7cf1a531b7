import type { ReactNode } from 'react'
import { AbovePages } from '../above_pages/above_pages'
import styles from './spoken.module.css'

interface SpokenProps {
  /** The text is read out whenever it changes, also while a sheet lies over the page. */
  isNews?: boolean
  children: ReactNode
}

/** For those who listen to the screen: what others see by its place or its colour. */
export function Spoken({ isNews = false, children }: SpokenProps) {
  if (!isNews) return <span className={styles.spoken}>{children}</span>
  // Below a sheet, nothing of a page is read out. As the sheet closes, all of it would count as new.
  return (
    <AbovePages place="unseen">
      <span className={styles.spoken} role="status">
        {children}
      </span>
    </AbovePages>
  )
}
