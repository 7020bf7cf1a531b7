/*
 * Shows a member as a tile with their handle, account status and role, and opens their staff
 * record on a tap. The tile itself comes from the people feature. This adds the lines beneath the
 * name, and passes the user through `asShown` first, so that a deleted account appears without its
 * old name and badge.
 */
import type { ReactNode } from 'react'
import { dot } from '@/core/l10n/dot'
import type { AppLocalizations } from '@/core/l10n/localizations'
import { useLocalizations } from '@/core/l10n/react'
import { peerDisplayName } from '@/features/chat/presentation/conversation/peer_name'
import { UserTile } from '@/features/people/presentation/user_tile'
import { usePage } from '@/platform/navigation/use_page'
import type { StaffUser } from '../domain/staff_user'
import { staffMemberLocation } from '../staff_locations'
import { accountStatusLabel, staffRoleLabel } from './staff_labels'
import styles from './staff_user_tile.module.css'

interface StaffUserTileProps {
  user: StaffUser
  /** When the member was last in the app. */
  activity?: string
  detail?: string
  trailing?: ReactNode
}

/** A member in the lists of the staff. It opens their record. */
export function StaffUserTile({ user, activity, detail, trailing }: StaffUserTileProps) {
  const l10n = useLocalizations()
  const { nav } = usePage()
  const { id, username, role, status } = user
  // Parts that don't apply are falsy and are dropped before joining, so no stray dot remains. For
  // an ordinary user, the role gives `false` and is left out.
  const parts = [
    username && `@${username}`,
    accountStatusLabel(l10n, user),
    role !== 'user' && staffRoleLabel(l10n, role).toLowerCase(),
  ]
  // For an active member `data-inactive` is `undefined`, which leaves the attribute out. With
  // `false`, React would write it as "false", and a selector for its presence would still match.
  return (
    <UserTile
      user={asShown(l10n, user)}
      trailing={trailing}
      onClick={() => void nav.push(staffMemberLocation(id))}
    >
      <p className={styles.status} data-inactive={status !== 'active' || undefined}>
        {parts.filter(Boolean).join(dot)}
      </p>
      {activity && <p className={styles.activity}>{activity}</p>}
      {detail && <p>{detail}</p>}
    </UserTile>
  )
}

/** The member without a name and badge, if their account is gone. */
export const asShown = (l10n: AppLocalizations, user: StaffUser): StaffUser =>
  user.status === 'deleted'
    ? { ...user, displayName: peerDisplayName(l10n, undefined), isVerified: false }
    : user
