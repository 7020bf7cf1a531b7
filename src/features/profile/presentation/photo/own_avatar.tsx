/*
 * Draws an avatar in up to three layers: the known picture, the incoming photo over it and a
 * spinner on top. The layers are independent, so a removal, which has no incoming photo, shows the
 * spinner over the old picture alone.
 */
import { UserAvatar } from '@/app/widgets/avatar/user_avatar'
import { Spinner } from '@/app/widgets/button/button'
import { useLocalAddress } from '@/features/media/presentation/use_local_address'
import type { UserSummary } from '@/features/people/domain/user_summary'
import styles from './own_avatar.module.css'

interface OwnAvatarProps {
  user: UserSummary
  size: number
  ring?: 'new'
  /** Another photo is on its way, or this one is being removed. */
  isChanging: boolean
  /** The new photo, if the phone has it. */
  coming?: Blob | undefined
}

export function OwnAvatar({ user, size, ring, isChanging, coming }: OwnAvatarProps) {
  // The blob needs an address before CSS can use it as a background; until both exist, the layer
  // is left out.
  const photo = useLocalAddress(coming)
  return (
    <span className={styles.avatar} aria-busy={isChanging}>
      <UserAvatar user={user} size={size} ring={ring} />
      {coming && photo && (
        <span
          className={styles.coming}
          style={{ width: size, height: size, backgroundImage: `url(${photo})` }}
        />
      )}
      {isChanging && (
        <span className={styles.changing}>
          <Spinner size={size} stroke={3} />
        </span>
      )}
    </span>
  )
}
