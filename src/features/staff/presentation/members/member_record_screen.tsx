/*
 * Shows the staff record of one member: who they are, the decisions about them, the settings that
 * may be changed, and whom they invited. `MemberRecordScreen` watches the standing and chooses
 * between waiting, "not found" and the record. `MemberRecord` then lays out the sections, showing
 * each control only where the viewer's permissions and the member's own role and status allow it.
 * The standing and the list of invitees load separately, but one pull refreshes both.
 */
import { UserRound } from 'lucide-react'
import { useRef } from 'react'
import { UserAvatar } from '@/app/widgets/avatar/user_avatar'
import { Button } from '@/app/widgets/button/button'
import { PagedRows } from '@/app/widgets/paged/paged_view'
import { PullToRefresh } from '@/app/widgets/paged/pull_to_refresh'
import { SectionTitle } from '@/app/widgets/rows/section_title'
import { ContentToCome, EmptyHint } from '@/app/widgets/states/states'
import { TopBar } from '@/app/widgets/top_bar/top_bar'
import { myPermissionsProvider } from '@/core/auth/permissions'
import { useLocalizations, useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { useOpened } from '@/core/values/use_opened'
import { SanctionIcon } from '@/features/moderation/presentation/sanction_icon'
import { useOpenProfile } from '@/features/people/presentation/open_profile'
import { UserNameSpan } from '@/features/people/presentation/user_name'
import { useOperations, useWatch } from '@/platform/container/react'
import { usePage } from '@/platform/navigation/use_page'
import type { StaffUser } from '../../domain/staff_user'
import type { UserStanding } from '../../domain/standing'
import { newSanctionLocation } from '../../staff_locations'
import { AllowanceSection } from '../invitations/invitation_allowances'
import { accountStatusLabel, staffRoleLabel } from '../staff_labels'
import { inviteesProvider } from '../staff_lists'
import { StaffChip, StaffChips } from '../staff_section'
import { asShown, StaffUserTile } from '../staff_user_tile'
import { isRecordThereProvider, standingProvider } from '../staff_values'
import { Sanctions, Strikes } from './imposed'
import { InvitedBy } from './invited_by'
import styles from './member_record_screen.module.css'
import { RoleSection, VerificationSection } from './member_settings'
import { isBeingSanctionedProvider } from './sanction_parcels'

const recordTexts = texts({
  en: {
    notFound: 'User not found',
    joined: (time: string) => `Joined ${time}`,
    openProfile: 'Open profile',
    newSanction: 'New sanction',
    invitees: 'People they invited',
    noInvitees: 'Nobody invited yet',
  },
  ru: {
    notFound: 'Пользователь не найден',
    joined: time => `С нами с ${time}`,
    openProfile: 'Открыть профиль',
    newSanction: 'Новая санкция',
    invitees: 'Приглашённые',
    noInvitees: 'Никого не пригласили',
  },
})

/** Who a member is, what was decided about them, and what each of the staff may change there. */
export default function MemberRecordScreen({ id }: { id: string }) {
  // There are three outcomes. Without a standing, or while the record is not there, the screen
  // waits or offers a retry. A standing without a user means that nobody was found. Otherwise the
  // record is drawn.
  const t = useTexts(recordTexts)
  const { value: standing, error, busy } = useWatch(standingProvider(id))
  const reload = useOperations(standingProvider(id))
  useOpened(reload)
  // Asked beside the standing: a standing alone is not enough to show the record. With no error at
  // hand the screen then counts as busy, so it never shows an idle blank.
  const isThere = useWatch(isRecordThereProvider(id))
  // Undefined both before the standing has come and when it has no user. The check of `standing`
  // comes first below, so "not found" is not shown while loading.
  const user = standing?.user
  return (
    <>
      <TopBar
        title={user && user.status !== 'deleted' ? <UserNameSpan user={user} badgeSize={16} /> : undefined}
      />
      {!standing || !isThere ? (
        <ContentToCome busy={busy || !error} error={error} onRetry={() => reload.refreshQuietly()} />
      ) : user ? (
        <MemberRecord user={user} standing={standing} />
      ) : (
        <EmptyHint text={t.notFound} />
      )}
    </>
  )
}

/**
 * Kept outside the component, so the paged rows get the same function on each render.
 */
const invitee = (user: StaffUser) => <StaffUserTile user={user} />

/**
 * Takes the user apart from the standing because the caller has already made sure that there is
 * one.
 */
function MemberRecord({ user, standing }: { user: StaffUser; standing: UserStanding }) {
  const t = useTexts(recordTexts)
  const { nav } = usePage()
  const { id, role, status } = user
  // `canDecide` speaks of this particular member, while the permissions speak of the viewer in
  // general. Changing the role and adding a sanction need both.
  const { canDecide, sanctions, strikes } = standing
  // Each section asks for its own permission, so a viewer may see some controls and not others.
  // The lists of sanctions, strikes and invitees are shown without such a check.
  const permissions = useWatch(myPermissionsProvider)
  // Keeps the button for a new sanction busy while one for this member is on its way.
  const isBeingSanctioned = useWatch(isBeingSanctionedProvider(id))
  const reload = useOperations(standingProvider(id))
  // The list is taken twice: here its operations, for the pull and for paging, and below its
  // state, for the rows.
  const invitees = useOperations(inviteesProvider(id))
  const invited = useWatch(inviteesProvider(id))
  // One element shared by the pull to refresh and the paged rows, since both have to follow the
  // same scrolling.
  const scroller = useRef<HTMLDivElement>(null)
  // Admins and deleted accounts get no allowance section, even when the viewer may change the
  // platform settings.
  const hasAllowance = role !== 'admin' && status !== 'deleted'
  return (
    <PullToRefresh refresh={() => Promise.all([reload.refresh(), invitees.refresh()])} scroller={scroller}>
      <Header user={user} />
      {permissions.has('moderatorsManage') && canDecide && role !== 'admin' && <RoleSection user={user} />}
      {permissions.has('usersVerify') && status !== 'deleted' && <VerificationSection user={user} />}
      {permissions.has('sanctionsTemporary') && canDecide && (
        <div className={styles.sanction}>
          <Button
            icon={<SanctionIcon size={18} aria-hidden="true" />}
            busy={isBeingSanctioned}
            onClick={() => void nav.push(newSanctionLocation(id))}
          >
            {t.newSanction}
          </Button>
        </div>
      )}
      {permissions.has('platformSettings') && hasAllowance && <AllowanceSection memberId={id} />}
      <Sanctions sanctions={sanctions} />
      <Strikes strikes={strikes} />
      <InvitedBy memberId={id} />
      <SectionTitle text={t.invitees} />
      <PagedRows
        state={invited}
        controller={invitees}
        row={invitee}
        empty={<EmptyHint text={t.noInvitees} />}
        scroller={scroller}
      />
    </PullToRefresh>
  )
}

/**
 * The name goes through `asShown`, while the avatar and the profile link take the user as it is.
 * The role gets a chip only when it is more than a plain `user`, and any status but `active` turns
 * the first chip red.
 */
function Header({ user }: { user: StaffUser }) {
  const l10n = useLocalizations()
  const t = useTexts(recordTexts)
  const openProfile = useOpenProfile()
  // Without a username the line with the @ is left out. The button to the profile is there only
  // for an active account.
  const { username, role, status, createdAt } = user
  return (
    <div className={styles.header}>
      <UserAvatar user={user} size={64} />
      <div className={styles.who}>
        <h2>
          <UserNameSpan user={asShown(l10n, user)} badgeSize={18} />
        </h2>
        {username && <p>@{username}</p>}
        <StaffChips>
          <StaffChip label={accountStatusLabel(l10n, user)} tone={status === 'active' ? 'muted' : 'red'} />
          {role !== 'user' && <StaffChip label={staffRoleLabel(l10n, role)} tone="accent" />}
        </StaffChips>
      </div>
      <p className={styles.joined}>{t.joined(l10n.formatDateTime(createdAt))}</p>
      {status === 'active' && (
        <Button
          kind="outlined"
          icon={<UserRound size={18} aria-hidden="true" />}
          onClick={() => openProfile(user)}
        >
          {t.openProfile}
        </Button>
      )}
    </div>
  )
}
