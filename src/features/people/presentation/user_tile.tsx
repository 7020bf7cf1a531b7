import type { ReactNode } from 'react'
import { UserAvatar } from '@/app/widgets/avatar/user_avatar'
import type { UserSummary } from '../domain/user_summary'
import { useOpenProfile } from './open_profile'
import { useMember } from './use_member'
import styles from './user_tile.module.css'
import { VerifiedBadge } from './verified_badge'

interface UserTileProps {
  user: UserSummary
  /** What stands after the name. */
  mark?: ReactNode
  /** The username when left out. */
  subtitle?: string
  /** Paragraphs in place of the subtitle. */
  children?: ReactNode
  trailing?: ReactNode
  /** `trailing` is wider in some rows of the list than in others. */
  trailingVaries?: boolean
  /** Opens the profile when left out. */
  onClick?: () => void
}

/** A member as a row of a list. */
export function UserTile({
  mark,
  subtitle,
  children,
  trailing,
  trailingVaries,
  onClick,
  ...props
}: UserTileProps) {
  const user = useMember(props.user)
  const openProfile = useOpenProfile()
  const { displayName, username, isVerified } = user
  const more = subtitle ?? (username && `@${username}`)
  return (
    <div className={styles.tile}>
      <UserAvatar user={user} size={44} />
      <div className={styles.text}>
        <div className={styles.name}>
          <button type="button" onClick={onClick ?? (() => openProfile(user))}>
            {displayName}
          </button>
          {isVerified && <VerifiedBadge size={16} />}
          {mark}
        </div>
        {children ?? (more && <p data-username={subtitle === undefined || undefined}>{more}</p>)}
      </div>
      {trailing && (
        <div className={styles.trailing} data-varies={trailingVaries || undefined}>
          {trailing}
        </div>
      )}
    </div>
  )
}
