/*
 * Draws the logo alone, and takes no props, so any gate can show it.
 */
import { BrandLogo } from '../widgets/brand/brand'
import styles from './frame.module.css'

export function Splash() {
  return (
    <main className={styles.centred}>
      <BrandLogo size={120} />
    </main>
  )
}
