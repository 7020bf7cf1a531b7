/*
 * Shows the staff log as a paged list in which each entry opens a sheet with its details. The row
 * and the sheet take their labels and details from the same functions, so they agree on the
 * wording. The sheet does not navigate by itself: it closes with a location, and the row that
 * opened it pushes that location. The sheet also watches the permission to read the log and closes
 * once that is missing.
 */
import { ChevronRight } from 'lucide-react'
import { useEffect, useEffectEvent } from 'react'
import { Button } from '@/app/widgets/button/button'
import { AppSheetHeader } from '@/app/widgets/dialogs/sheet_page'
import { useDialogs } from '@/app/widgets/dialogs/use_dialogs'
import { PagedView } from '@/app/widgets/paged/paged_view'
import { EmptyHint } from '@/app/widgets/states/states'
import { myPermissionsProvider } from '@/core/auth/permissions'
import { dot } from '@/core/l10n/dot'
import { useLocalizations, useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { peerDisplayName } from '@/features/chat/presentation/conversation/peer_name'
import { UserNameSpan } from '@/features/people/presentation/user_name'
import { useOperations, useWatch } from '@/platform/container/react'
import { usePage } from '@/platform/navigation/use_page'
import type { AuditEntry } from '../../domain/audit_entry'
import type { StaffUser } from '../../domain/staff_user'
import { caseLocation, staffMemberLocation } from '../../staff_locations'
import { auditProvider } from '../staff_lists'
import { StaffRow } from '../staff_row'
import styles from './audit_tab.module.css'
import { auditActionLabel, auditDetails, auditTargetLabel } from './audit_texts'

const auditTexts = texts({
  en: {
    empty: 'No actions yet',
    system: 'System',
    details: 'Action details',
    close: 'Close',
    actor: 'Performed by',
    subject: 'Person affected',
    openRecord: 'Open user record',
    openCase: 'Open report',
  },
  ru: {
    empty: 'Действий ещё не было',
    system: 'Система',
    details: 'Подробности действия',
    close: 'Закрыть',
    actor: 'Кто выполнил',
    subject: 'Кого касается',
    openRecord: 'Открыть карточку пользователя',
    openCase: 'Открыть жалобу',
  },
})

/**
 * Kept outside the component, so the list gets the same function on each render.
 */
const row = (entry: AuditEntry) => <AuditTile entry={entry} />

/** Who of the staff did what, and what the service did by itself. */
export function AuditTab() {
  const t = useTexts(auditTexts)
  return (
    <PagedView
      state={useWatch(auditProvider)}
      controller={useOperations(auditProvider)}
      row={row}
      empty={<EmptyHint text={t.empty} />}
    />
  )
}

function AuditTile({ entry }: { entry: AuditEntry }) {
  const l10n = useLocalizations()
  const t = useTexts(auditTexts)
  const { nav } = usePage()
  const { showAppSheet } = useDialogs()
  const { action, target, subject, actor, meta } = entry
  // The row joins the details into one line and leaves the paragraph out when there are none. The
  // sheet gives each detail a paragraph of its own.
  const details = auditDetails(l10n, action, meta)
  // Waits until the sheet is closed and then navigates from the page of the row. Closing without a
  // location gives nothing to push, and the list stays where it was.
  const open = async () => {
    const location = await showAppSheet<string>(close => <AuditDetails entry={entry} close={close} />)
    if (location) void nav.push(location)
  }
  return (
    <StaffRow
      title={auditActionLabel(l10n, action)}
      trailing={<ChevronRight aria-hidden="true" />}
      onClick={open}
    >
      <p className={styles.about}>
        {subject ? <Person user={subject} /> : auditTargetLabel(l10n, target.type)}
      </p>
      <p>
        {actor ? <Person user={actor} /> : t.system}
        {dot}
        {l10n.formatDateTime(entry.createdAt)}
      </p>
      {details.length > 0 && <p>{details.join(dot)}</p>}
    </StaffRow>
  )
}

function Person({ user }: { user: StaffUser }) {
  const l10n = useLocalizations()
  // A deleted account gets the name that peerDisplayName gives when there is no peer, without a
  // link or a username.
  if (user.status === 'deleted') return peerDisplayName(l10n, undefined)
  return (
    <>
      <UserNameSpan user={user} isLink />
      {user.username && `${dot}@${user.username}`}
    </>
  )
}

/** `close` takes the location to open next, if any. */
function AuditDetails({ entry, close }: { entry: AuditEntry; close: (location?: string) => void }) {
  const l10n = useLocalizations()
  const t = useTexts(auditTexts)
  const { action, target, subject, actor, meta } = entry
  // Watched and not read once, so that losing the permission while the sheet is open takes effect
  // at once.
  const mayRead = useWatch(myPermissionsProvider).has('auditRead')
  // The effect can call the latest close without listing it as a dependency. Otherwise a new close
  // function from the parent would run the effect again.
  const leave = useEffectEvent(close)
  useEffect(() => {
    // Closes without a location, so the row pushes nothing afterwards.
    if (!mayRead) leave()
  }, [mayRead])
  // The two buttons at the end do not exclude each other: an entry about a case that also names a
  // subject offers both the user record and the report. Each one passes its location to close,
  // while the header's button passes none.
  return (
    <>
      <AppSheetHeader title={t.details} actionLabel={t.close} onAction={() => close()} />
      <div className={styles.details}>
        <h3>{auditActionLabel(l10n, action)}</h3>
        <p className={styles.muted}>{l10n.formatDateTime(entry.createdAt)}</p>
        <dl>
          <dt>{t.actor}</dt>
          <dd>{actor ? <Person user={actor} /> : t.system}</dd>
          <dt>{t.subject}</dt>
          <dd>{subject ? <Person user={subject} /> : auditTargetLabel(l10n, target.type)}</dd>
        </dl>
        {auditDetails(l10n, action, meta).map(each => (
          <p key={each} className={styles.detail}>
            {each}
          </p>
        ))}
        {subject && (
          <Button kind="outlined" onClick={() => close(staffMemberLocation(subject.id))}>
            {t.openRecord}
          </Button>
        )}
        {target.type === 'case' && (
          <Button kind="outlined" onClick={() => close(caseLocation(target.id))}>
            {t.openCase}
          </Button>
        )}
      </div>
    </>
  )
}
