import type { ProfileBackground } from '../domain/profile_background'
import styles from './profile_backdrop.module.css'

/** The light of a profile's background, behind its page. */
export function ProfileBackdrop({ background }: { background: ProfileBackground }) {
  return <div className={styles.backdrop} data-background={background} aria-hidden="true" />
}
