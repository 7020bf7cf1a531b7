import { type ReactNode, useEffect, useLayoutEffect, useRef } from 'react'
import styles from './layout.module.css'
import { oneStop } from './one_stop'

interface SidewaysRowProps {
  label: string
  className: string | undefined
  children: ReactNode
}

/** A row that scrolls sideways. When all of it fits, a finger there turns the tabs, as anywhere else on the page. */
export function SidewaysRow({ label, className, children }: SidewaysRowProps) {
  const row = useRef<HTMLElement>(null)
  // An observer tells once at its start, too, and when the layout is done: to measure at once would take another one.
  // biome-ignore lint/correctness/useExhaustiveDependencies: other children have another width
  useLayoutEffect(() => {
    const observer = new ResizeObserver(() => measure(row.current!))
    observer.observe(row.current!)
    return () => observer.disconnect()
  }, [children])
  useEffect(() => oneStop(row.current!), [])
  return (
    <section ref={row} className={`${styles.row} ${className}`} aria-label={label}>
      {children}
    </section>
  )
}

function measure(row: HTMLElement) {
  row.toggleAttribute('data-fits', row.scrollWidth <= row.clientWidth)
}
