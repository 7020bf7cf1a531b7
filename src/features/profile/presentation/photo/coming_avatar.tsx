import { UserAvatar } from '@/app/widgets/avatar/user_avatar'
import { Spinner } from '@/app/widgets/button/button'
import { useLocalAddress } from '@/features/media/presentation/use_local_address'
import type { UserSummary } from '@/features/people/domain/user_summary'
import styles from './coming_avatar.module.css'

interface ComingAvatarProps {
  user: UserSummary
  size: number
  ring?: 'new'
  /** Another photo is on its way, or this one is being removed. */
  isChanging: boolean
  /** The new photo, if the phone has it. */
  coming?: Blob | undefined
}

/** The member's own face and, over it, the photo that is on its way to the service. */
export function ComingAvatar({ user, size, ring, isChanging, coming }: ComingAvatarProps) {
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
