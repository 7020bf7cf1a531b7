import { type ReactNode, useId } from 'react'
import styles from './layout.module.css'

/** A card with a heading, for a few things that belong together. */
export function FramedSection({ title, children }: { title: string; children: ReactNode }) {
  const heading = useId()
  return (
    <section className={styles.framed} aria-labelledby={heading}>
      <h2 id={heading}>{title}</h2>
      {children}
    </section>
  )
}
