/*
 * Draws a highlight's cover in a square of the given size, with empty alternative text, which
 * marks the picture as decoration.
 */
import { MediaImage } from '@/features/media/presentation/media_image'
import type { Highlight } from '../../domain/highlight'
import styles from './highlight_cover.module.css'

/** The picture of a highlight: its first story. */
export function HighlightCover({ highlight: { cover }, size }: { highlight: Highlight; size: number }) {
  return (
    <span className={styles.cover} style={{ width: size, height: size }}>
      <MediaImage media={cover} alt="" isSmall />
    </span>
  )
}
