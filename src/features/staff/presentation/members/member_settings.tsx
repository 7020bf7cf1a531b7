/*
 * Shows two sections in which staff change a member's role and verified badge, by two different
 * routes. A role change is confirmed in a dialog and then requested directly through the staff
 * actions, whose state disables the control while the request runs. A badge change goes into the
 * outbox as a parcel, after which the standing held here is altered at once. Both start from the
 * user passed in, but a badge value that is still wanted takes precedence over the stored one.
 */
import { useDialogs } from '@/app/widgets/dialogs/use_dialogs'
import { Segments } from '@/app/widgets/fields/segments'
import { AppSwitchListTile } from '@/app/widgets/rows/switch_row'
import { useUserActions } from '@/core/errors/react'
import { useLocalizations, useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { ownOutboxProvider } from '@/core/outbox/own_outbox'
import { useOperations, useWatch } from '@/platform/container/react'
import type { StaffRole, StaffUser } from '../../domain/staff_user'
import { staffActionsProvider } from '../staff_actions'
import { staffRoleLabel } from '../staff_labels'
import { StaffSection } from '../staff_section'
import { standingProvider } from '../staff_values'
import { badgeParcels, wantedBadgeProvider } from './badge_parcels'

const settingTexts = texts({
  en: {
    role: 'Role',
    signsOut: (name: string) =>
      `${name} will be signed out on all devices so the new role takes effect at once.`,
    appoint: { title: 'Make them a moderator?', confirm: 'Assign', destructive: false },
    dismiss: { title: 'Remove the moderator role?', confirm: 'Remove' },
    roleChanged: 'Role changed',
    verification: 'Verification',
    badge: 'Verified badge',
  },
  ru: {
    role: 'Роль',
    signsOut: name => `${name} выйдет из аккаунта на всех устройствах, чтобы новая роль заработала сразу.`,
    appoint: { title: 'Сделать модератором?', confirm: 'Назначить', destructive: false },
    dismiss: { title: 'Снять роль модератора?', confirm: 'Снять' },
    roleChanged: 'Роль изменена',
    verification: 'Верификация',
    badge: 'Галочка у имени',
  },
})

/**
 * `satisfies` checks both values against StaffRole yet keeps them as literals. The admin role is
 * not offered.
 */
const changeable = ['user', 'moderator'] as const satisfies readonly StaffRole[]

export function RoleSection({ user: { id, displayName, role } }: { user: StaffUser }) {
  const l10n = useLocalizations()
  const t = useTexts(settingTexts)
  const { showConfirmDialog } = useDialogs()
  const { runUserAction, showFeedback } = useUserActions()
  const actions = useOperations(staffActionsProvider)
  // The set also holds ids of cases, sanctions and strikes, so the look-up by member id reacts
  // only to this member's own change.
  const isChanging = useWatch(staffActionsProvider, under => under.has(id))
  const change = async (wanted: StaffRole) => {
    // Picking the role already held ends here, with no question and no request.
    if (wanted === role) return
    // Only two roles can be picked, so anything but 'moderator' means going back to 'user'.
    const question = wanted === 'moderator' ? t.appoint : t.dismiss
    if (!(await showConfirmDialog({ ...question, message: t.signsOut(displayName) }))) return
    // A failed request rejects here, which skips the feedback below and hands the error to
    // runUserAction.
    await actions.setRole(id, wanted)
    void showFeedback(t.roleChanged)
  }
  return (
    <StaffSection title={t.role}>
      <Segments
        label={t.role}
        options={changeable.map(value => ({ value, label: staffRoleLabel(l10n, value) }))}
        value={role}
        disabled={isChanging}
        onChanged={wanted => void runUserAction(() => change(wanted))}
      />
    </StaffSection>
  )
}

export function VerificationSection({ user: { id: memberId, isVerified } }: { user: StaffUser }) {
  const t = useTexts(settingTexts)
  const outbox = useWatch(ownOutboxProvider)
  const wanted = useWatch(wantedBadgeProvider(memberId))
  const standing = useOperations(standingProvider(memberId))
  const change = async (isVerified: boolean) => {
    // The parcel is added first: if that fails, the standing keeps its old value and the switch
    // does not claim a change that was never queued.
    await outbox.add(badgeParcels, { memberId, isVerified })
    // Shown until the change has arrived, and the service is asked again.
    standing.update(({ user, ...rest }) => ({ ...rest, ...(user && { user: { ...user, isVerified } }) }))
  }
  // `??` matters in the switch: a wanted false must win over a stored true, and `||` would show
  // the badge as still on.
  return (
    <StaffSection title={t.verification}>
      <AppSwitchListTile title={t.badge} value={wanted ?? isVerified} onChanged={change} />
    </StaffSection>
  )
}
