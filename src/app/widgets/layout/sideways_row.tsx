import { type ReactNode, useLayoutEffect, useRef } from 'react'
import styles from './layout.module.css'

interface SidewaysRowProps {
  label: string
  className: string | undefined
  children: ReactNode
}

/** A row that scrolls sideways. When all of it fits, a finger there turns the tabs, as anywhere else on the page. */
export function SidewaysRow({ label, className, children }: SidewaysRowProps) {
  const row = useRef<HTMLElement>(null)
  // biome-ignore lint/correctness/useExhaustiveDependencies: other children have another width
  useLayoutEffect(() => measure(row.current!), [children])
  useLayoutEffect(() => {
    const observer = new ResizeObserver(() => measure(row.current!))
    observer.observe(row.current!)
    return () => observer.disconnect()
  }, [])
  return (
    <section ref={row} className={`${styles.row} ${className}`} aria-label={label}>
      {children}
    </section>
  )
}

function measure(row: HTMLElement) {
  row.toggleAttribute('data-fits', row.scrollWidth <= row.clientWidth)
}
