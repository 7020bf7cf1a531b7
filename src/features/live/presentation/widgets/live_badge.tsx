import styles from './live_widgets.module.css'

/** "LIVE" is the same word in every language. */
export const LiveBadge = ({ isSmall }: { isSmall?: boolean }) => (
  <span className={styles.badge} data-small={isSmall}>
    LIVE
  </span>
)
