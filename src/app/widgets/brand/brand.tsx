import { useId, useMemo } from 'react'
import styles from './brand.module.css'
import drawing from './mark.svg?raw'

const wordmark = 'Tavo'

/** Drawn into the page: for an SVG in an image the browser makes a document of its own, which slows the start. */
export function BrandMark({ size }: { size: number }) {
  const id = useId()
  // Each mark needs its own gradients: those of a covered page are not there for others.
  const __html = useMemo(() => drawing.replace(/(id="|url\(#)/g, `$1${id}`), [id])
  return (
    <span
      role="img"
      aria-label={wordmark}
      className={styles.mark}
      style={{ width: size, height: size }}
      // biome-ignore lint/security/noDangerouslySetInnerHtml: a drawing of our own
      dangerouslySetInnerHTML={{ __html }}
    />
  )
}

/** The mark above the wordmark, with an optional caption in capitals. */
export function BrandLogo({ size, caption }: { size: number; caption?: string }) {
  return (
    <div className={styles.logo}>
      <BrandMark size={size} />
      <span className={styles.wordmark} aria-hidden="true">
        {wordmark}
      </span>
      {caption && <span className={styles.caption}>{caption}</span>}
    </div>
  )
}
