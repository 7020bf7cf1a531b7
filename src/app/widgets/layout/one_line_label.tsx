import { useLayoutEffect, useRef } from 'react'
import styles from './layout.module.css'

/** A text that stays on its line and shrinks when the line is too short. */
export function OneLineLabel({ text }: { text: string }) {
  const line = useRef<HTMLSpanElement>(null)
  const words = useRef<HTMLSpanElement>(null)
  useLayoutEffect(() => {
    const observer = new ResizeObserver(() => {
      const scale = Math.min(1, line.current!.clientWidth / words.current!.offsetWidth)
      words.current!.style.scale = String(scale)
    })
    observer.observe(line.current!)
    observer.observe(words.current!)
    return () => observer.disconnect()
  }, [])
  return (
    <span ref={line} className={styles.line}>
      <span ref={words}>{text}</span>
    </span>
  )
}
