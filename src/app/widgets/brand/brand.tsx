import type { CSSProperties } from 'react'
import styles from './brand.module.css'

const wordmark = 'Tavo'

export function BrandMark({ size }: { size: number }) {
  return <img src="/icons/mark.svg" alt={wordmark} width={size} height={size} />
}

/** The mark above the wordmark, with an optional caption in capitals. */
export function BrandLogo({ size, caption }: { size: number; caption?: string }) {
  return (
    <div className={styles.logo} style={{ '--size': `${size}px` } as CSSProperties}>
      <BrandMark size={size} />
      <span className={styles.wordmark} aria-hidden="true">
        {wordmark}
      </span>
      {caption && <span className={styles.caption}>{caption}</span>}
    </div>
  )
}
