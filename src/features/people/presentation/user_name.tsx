import type { UserSummary } from '../domain/user_summary'
import { ProfileLink } from './profile_link'
import styles from './user_name.module.css'
import { VerifiedBadge, VerifiedMark } from './verified_badge'

interface UserNameProps {
  user: UserSummary
  /** In place of the display name. */
  text?: string | undefined
  badgeSize?: number
}

/** A member's name on a line of its own. It opens the profile, and the badge after it explains itself. */
export function UserName({ user, text = user.displayName, badgeSize = 16 }: UserNameProps) {
  return (
    <span className={styles.name}>
      <ProfileLink user={user}>{text}</ProfileLink>
      {user.isVerified && <VerifiedBadge size={badgeSize} />}
    </span>
  )
}

interface UserNameSpanProps extends UserNameProps {
  /** The name opens the profile. */
  isLink?: boolean
}

/** A member's name inside of a sentence. */
export function UserNameSpan({
  user,
  text = user.displayName,
  badgeSize = 14,
  isLink = false,
}: UserNameSpanProps) {
  const name = isLink ? <ProfileLink user={user}>{text}</ProfileLink> : text
  if (!user.isVerified) return name
  return (
    <>
      {name}
      <span className={styles.badge}>
        {'\u00a0'}
        <VerifiedMark size={badgeSize} />
      </span>
    </>
  )
}
