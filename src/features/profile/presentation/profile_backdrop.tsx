/*
 * Lays a profile's background behind the page as mere decoration, hidden from screen readers.
 */
import type { ProfileBackground } from '@/features/people/domain/profile_background'
import { pictureOf } from './background_pictures'
import { BackgroundView } from './background_view'
import styles from './profile_backdrop.module.css'

/** A profile's background, behind its page. */
export function ProfileBackdrop({ background }: { background: ProfileBackground }) {
  // `&& true` reduces the picture to a bare flag for the styles.
  return (
    <div className={styles.backdrop} data-picture={pictureOf(background) && true} aria-hidden="true">
      <BackgroundView background={background} moves />
    </div>
  )
}
