/*
 * Shows who sent an invitation at the given pixel size: the member's avatar with the `new` ring,
 * or, without an inviter, the brand mark at 72% of that size, so 36 within 50.
 */
import type { CSSProperties } from 'react'
import { UserAvatar } from '@/app/widgets/avatar/user_avatar'
import { BrandMark } from '@/app/widgets/brand/brand'
import type { UserSummary } from '@/features/people/domain/user_summary'
import styles from './invitation.module.css'

/** Who invites: a member, or Tavo itself. */
export function InviterAvatar({ inviter, size }: { inviter: UserSummary | undefined; size: number }) {
  if (!inviter)
    return (
      <span className={styles.tavo} style={{ '--size': `${size}px` } as CSSProperties}>
        <BrandMark size={size * 0.72} />
      </span>
    )
  return <UserAvatar user={inviter} size={size} ring="new" />
}
