/*
 * Draws the member's avatar and, while its photo is changing, lays a spinner of the same size into
 * it and marks the whole as busy for assistive technology.
 */
import { UserAvatar } from '@/app/widgets/avatar/user_avatar'
import { Spinner } from '@/app/widgets/button/button'
import type { UserSummary } from '@/features/people/domain/user_summary'
import styles from './own_avatar.module.css'

interface OwnAvatarProps {
  user: UserSummary
  size: number
  ring?: 'new'
  /** Another photo is on its way, or this one is being removed. */
  isChanging: boolean
}

export function OwnAvatar({ user, size, ring, isChanging }: OwnAvatarProps) {
  return (
    <span className={styles.avatar} aria-busy={isChanging}>
      <UserAvatar user={user} size={size} ring={ring} />
      {isChanging && (
        <span className={styles.changing}>
          <Spinner size={size} stroke={3} />
        </span>
      )}
    </span>
  )
}
