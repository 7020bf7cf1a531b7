import styles from './live_widgets.module.css'

/** A word of its own in every language. */
export const LiveBadge = ({ isSmall }: { isSmall?: boolean }) => (
  <span className={styles.badge} data-small={isSmall}>
    LIVE
  </span>
)
