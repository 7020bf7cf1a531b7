/*
 * Shows the sanctions and the strikes of a member, each row with a button to lift it where that is
 * allowed. `Sanctions` and `Strikes` put their own records into the same shape of title, details,
 * question and action, and `Imposed` draws a row from it. Pressing the button asks first, then
 * waits for the staff action, then reports that it is done. The rows keep no state of their own:
 * what is being lifted is read from `staffActionsProvider`.
 */
import { Button } from '@/app/widgets/button/button'
import { useDialogs } from '@/app/widgets/dialogs/use_dialogs'
import { useUserActions } from '@/core/errors/react'
import { dot } from '@/core/l10n/dot'
import { useLocalizations, useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { sanctionReasonText } from '@/core/moderation/sanction_reason'
import { reportReasonLabel } from '@/features/moderation/domain/report_reason'
import { sanctionTypeLabel } from '@/features/moderation/domain/sanction'
import { useOperations, useWatch } from '@/platform/container/react'
import type { StaffSanction, Strike } from '../../domain/standing'
import { staffActionsProvider } from '../staff_actions'
import { sanctionEndLabel } from '../staff_labels'
import { StaffSection } from '../staff_section'
import styles from './imposed.module.css'

/**
 * Shared by both lists and by the row, which takes only the word on its button from here; its
 * other words come in as props.
 */
const imposedTexts = texts({
  en: {
    sanctions: 'Sanctions',
    noSanctions: 'No sanctions yet',
    automatic: 'automatic',
    awaiting: "awaiting an admin's decision",
    liftSanction: (title: string) => `Lift the sanction "${title}"?`,
    sanctionLifted: 'Sanction lifted',
    strikes: 'Strikes',
    noStrikes: 'No strikes',
    lifted: 'lifted',
    liftStrike: (title: string) => `Lift the strike "${title}"?`,
    strikeLifted: 'Strike lifted',
    lift: 'Lift',
  },
  ru: {
    sanctions: 'Санкции',
    noSanctions: 'Санкций не было',
    automatic: 'автоматически',
    awaiting: 'ждёт решения админа',
    liftSanction: title => `Снять санкцию «${title}»?`,
    sanctionLifted: 'Санкция снята',
    strikes: 'Страйки',
    noStrikes: 'Страйков нет',
    lifted: 'снят',
    liftStrike: title => `Снять страйк «${title}»?`,
    strikeLifted: 'Страйк снят',
    lift: 'Снять',
  },
})

/**
 * Rows keep the order in which the sanctions arrive, and an empty list shows a sentence instead.
 */
export function Sanctions({ sanctions }: { sanctions: readonly StaffSanction[] }) {
  const l10n = useLocalizations()
  const t = useTexts(imposedTexts)
  const actions = useOperations(staffActionsProvider)
  return (
    <StaffSection title={t.sanctions}>
      {sanctions.length === 0 && <p className={styles.none}>{t.noSanctions}</p>}
      {sanctions.map(sanction => {
        // A sanction without an issuer is told as automatic. The wait for an admin is mentioned
        // only while the sanction is active. `canLift` comes with the record and is not worked out
        // here; without it `lift` is null and the row has no button.
        const { id, type, reason, createdAt, issuerId, active, needsAdminReview, canLift } = sanction
        // Serves as the heading of the row and inside the question, so the dialog names the very
        // sanction that was pressed.
        const title = sanctionTypeLabel(l10n, type)
        return (
          <Imposed
            key={id}
            id={id}
            title={title}
            details={[
              sanctionReasonText(l10n, reason),
              l10n.formatDateTime(createdAt),
              sanctionEndLabel(l10n, sanction),
              issuerId === undefined && t.automatic,
              needsAdminReview && active && t.awaiting,
            ]}
            isActive={active}
            question={t.liftSanction(title)}
            done={t.sanctionLifted}
            lift={canLift ? () => actions.liftSanction(id) : null}
          />
        )
      })}
    </StaffSection>
  )
}

/**
 * A strike carries no active flag: it counts as active until it has a `revokedAt`. Such a date
 * both dims nothing by itself and adds the word "lifted"; the state is handed on as `isActive`.
 */
export function Strikes({ strikes }: { strikes: readonly Strike[] }) {
  const l10n = useLocalizations()
  const t = useTexts(imposedTexts)
  const actions = useOperations(staffActionsProvider)
  return (
    <StaffSection title={t.strikes}>
      {strikes.length === 0 && <p className={styles.none}>{t.noStrikes}</p>}
      {strikes.map(({ id, reason, createdAt, revokedAt, canLift }) => {
        // Strikes are titled by their reason, so unlike a sanction's, their details do not repeat
        // it.
        const title = reportReasonLabel(l10n, reason)
        return (
          <Imposed
            key={id}
            id={id}
            title={title}
            details={[l10n.formatDateTime(createdAt), revokedAt && t.lifted]}
            isActive={!revokedAt}
            question={t.liftStrike(title)}
            done={t.strikeLifted}
            lift={canLift ? () => actions.liftStrike(id) : null}
          />
        )
      })}
    </StaffSection>
  )
}

interface ImposedProps {
  id: string
  title: string
  /**
   * False and undefined are allowed so that callers can write a condition in place; the row drops
   * them before it joins the rest.
   */
  details: readonly (string | false | undefined)[]
  /**
   * Only marks the heading for the styles. It does not decide whether the button is there.
   */
  isActive: boolean
  question: string
  done: string
  /**
   * Null means that this staff member gets no button.
   */
  lift: (() => Promise<void>) | null
}

/**
 * Knows nothing of sanctions or strikes apart from the `id`, which must be the one that the
 * lifting action is tracked under.
 */
function Imposed({ id, title, details, isActive, question, done, lift }: ImposedProps) {
  const t = useTexts(imposedTexts)
  const { showConfirmDialog } = useDialogs()
  const { showFeedback } = useUserActions()
  // Picks out this row's id alone, so lifting one entry does not make the buttons of the others
  // busy.
  const isBeingLifted = useWatch(staffActionsProvider, under => under.has(id))
  const ask = async () => {
    // Saying no ends here, before anything is sent.
    if (!(await showConfirmDialog({ title: question, confirm: t.lift, destructive: false }))) return
    // The `!` holds because `ask` is reached only through the button, which is drawn only when
    // `lift` is not null.
    await lift!()
    // Comes after the wait, so a lift that fails is never reported as done. The message itself is
    // not waited for, which lets the button's action end at once.
    void showFeedback(done)
  }
  return (
    <div className={styles.imposed}>
      <div>
        <h3 data-active={isActive}>{title}</h3>
        <p>{details.filter(Boolean).join(dot)}</p>
      </div>
      {lift && (
        <Button kind="text" compact busy={isBeingLifted} onClick={ask}>
          {t.lift}
        </Button>
      )}
    </div>
  )
}
