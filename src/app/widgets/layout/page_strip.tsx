import type { ReactNode, Ref, UIEvent } from 'react'
import styles from './layout.module.css'

interface PageStripProps {
  ref?: Ref<HTMLDivElement>
  label: string
  /** Hears which page is in view, also while a finger turns them. */
  onTurned: (page: number) => void
  children: ReactNode
}

/** Pages side by side, each as large as the strip. Fingers turn them, and the arrow keys. */
export function PageStrip({ ref, label, onTurned, children }: PageStripProps) {
  const follow = ({ currentTarget: { scrollLeft, clientWidth } }: UIEvent) =>
    onTurned(Math.round(scrollLeft / clientWidth))
  return (
    // biome-ignore lint/a11y/noNoninteractiveTabindex: the arrow keys scroll it
    // biome-ignore lint/a11y/useSemanticElements: there is nothing to fill in
    <div ref={ref} role="group" className={styles.strip} onScroll={follow} aria-label={label} tabIndex={0}>
      {children}
    </div>
  )
}
