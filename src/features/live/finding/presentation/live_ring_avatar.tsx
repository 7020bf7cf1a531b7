/*
 * Draws a member's avatar with the live ring and a small badge, and a smaller avatar for a second
 * person if there is one.
 */
import { UserAvatar } from '@/app/widgets/avatar/user_avatar'
import type { UserSummary } from '@/features/people/domain/user_summary'
import { LiveBadge } from '../../presentation/widgets/live_badge'
import styles from './live_ring_avatar.module.css'

interface LiveRingAvatarProps {
  user: UserSummary
  size: number
  /** Who is on stage as well. */
  second?: UserSummary | undefined
}

/** A member on air. */
export function LiveRingAvatar({ user, size, second }: LiveRingAvatarProps) {
  // With a size of 61 the second avatar measures 25.62. Its frame is removed on a copy, so
  // `second` stays as it was.
  return (
    <span className={styles.live}>
      <UserAvatar user={user} size={size} ring="live" />
      {second && (
        <span className={styles.second}>
          <UserAvatar user={{ ...second, avatarFrame: undefined }} size={size * 0.42} />
        </span>
      )}
      <span className={styles.badge}>
        <LiveBadge isSmall />
      </span>
    </span>
  )
}
