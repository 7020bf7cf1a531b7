/*
 * Loads a case and collects a decision about it, which leaves through decisionParcels and not as a
 * direct request from the form. The outer component chooses between waiting, an error and the
 * form, and mounts the form once the details are there, so that the fields can start from them. A
 * decision that was refused earlier comes back from useSheetParcel under the case's own key and
 * fills the fields again. After sending, the form tells the outer component, which from then on
 * accepts that the case is no longer open.
 */
import { useState } from 'react'
import { Button } from '@/app/widgets/button/button'
import { Form } from '@/app/widgets/fields/form'
import { SelectField } from '@/app/widgets/fields/picker_field'
import { Segments } from '@/app/widgets/fields/segments'
import { TextArea } from '@/app/widgets/fields/text_field'
import { AppSwitchListTile } from '@/app/widgets/rows/switch_row'
import { ContentToCome, ErrorRetry } from '@/app/widgets/states/states'
import { useUserActions } from '@/core/errors/react'
import { present } from '@/core/json'
import { useLocalizations, useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { ApiException } from '@/core/network/api_exception'
import { moderationLimitsProvider } from '@/features/moderation/domain/moderation_limits'
import { reportReasonLabel, reportReasons } from '@/features/moderation/domain/report_reason'
import { useOperations, useWatch } from '@/platform/container/react'
import { useUnfinished } from '@/platform/page/use_unfinished'
import type { CaseDecision } from '../../domain/case_decision'
import type { CaseDetails } from '../../domain/moderation_case'
import { SanctionForm } from '../members/sanction_form'
import { emptySanction, fieldsOf, sanctionFrom, sanctionRulesProvider } from '../members/sanction_rules'
import { caseProvider } from '../staff_values'
import { useSheetParcel } from '../use_sheet_parcel'
import { decisionParcels, refusedDecision } from './decision_parcels'
import styles from './decision_sheet.module.css'

const decisionTexts = texts({
  en: {
    decision: 'Decision',
    violation: 'Violation',
    noViolation: 'No violation',
    rule: 'Rule broken',
    remove: 'Remove the content',
    removeMeaning: 'No one will see it anymore',
    strike: 'Strike',
    strikeMeaning: 'Counts toward automatic sanctions',
    note: 'Note for moderators',
    submit: 'Submit the decision',
  },
  ru: {
    decision: 'Решение',
    violation: 'Нарушение',
    noViolation: 'Нарушения нет',
    rule: 'Что нарушено',
    remove: 'Снять контент',
    removeMeaning: 'Его перестанут видеть все',
    strike: 'Страйк',
    strikeMeaning: 'Идёт в счёт автоматических санкций',
    note: 'Заметка для модераторов',
    submit: 'Вынести решение',
  },
})

/** Somebody else has decided the case first. */
const alreadyDecided = new ApiException({ statusCode: 409, code: 'case_resolved' })

export default function DecisionSheet({ id }: { id: string }) {
  const { value: details, error, busy } = useWatch(caseProvider(id))
  const reload = useOperations(caseProvider(id))
  // The member's own decision may arrive while the sheet is still on its way out.
  const [isSent, setIsSent] = useState(false)
  if (!details) return <ContentToCome {...{ error, busy }} onRetry={() => reload.refreshQuietly()} />
  // A case closed by somebody else replaces the form with the conflict error, even if the status
  // changes while the form is open. isSent lifts this for the member's own decision, which closes
  // the case as well.
  if (details.status !== 'open' && !isSent) return <ErrorRetry error={alreadyDecided} />
  return <DecisionForm details={details} onSent={() => setIsSent(true)} />
}

interface DecisionFormProps {
  details: CaseDetails
  onSent: () => void
}

/** The form of a decision. Fields that are hidden by the choice are not sent. */
function DecisionForm({ details: { id, topReason, targetUser }, onSent }: DecisionFormProps) {
  const l10n = useLocalizations()
  const t = useTexts(decisionTexts)
  const { runUserAction } = useUserActions()
  const { decisionNoteMax } = useWatch(moderationLimitsProvider)
  const rules = useWatch(sanctionRulesProvider)
  const { refused, send } = useSheetParcel(decisionParcels, refusedDecision(id))
  // Set only for a refused violation. After a refused dismissal the violation fields start from
  // their defaults, and just the choice and the note are restored.
  const before = refused?.made.decision === 'violation' ? refused.made : undefined
  // Without a refused decision the comparison is undefined !== 'dismiss', which is true, so a
  // fresh form opens on the violation.
  const [isViolation, setIsViolation] = useState(refused?.made.decision !== 'dismiss')
  const [reason, setReason] = useState(before?.reason ?? topReason)
  const [removeContent, setRemoveContent] = useState(before?.removeContent ?? true)
  const [strike, setStrike] = useState(before?.strike ?? true)
  const [sanction, setSanction] = useState(before?.sanction ? fieldsOf(before.sanction) : emptySanction)
  const [note, setNote] = useState(refused?.made.note ?? '')

  // Typed words count as unfinished work, while a changed switch or rule does not. A note restored
  // from a refused decision counts from the first render.
  useUnfinished(note !== '' || sanction.reason !== '')

  /** A member whose account is gone gets no sanction. */
  const isThere = targetUser !== undefined && targetUser.status !== 'deleted'
  const draft = isThere ? sanctionFrom(sanction, rules) : undefined
  // A violation may go without a sanction, but not with a half-filled one. With no type chosen the
  // form is whole; with a type chosen and a draft that sanctionFrom leaves undefined it is not,
  // and the button stays disabled. A dismissal, or a member who is gone, needs no draft.
  const isWhole = !isViolation || !isThere || sanction.type === undefined || draft !== undefined
  const judge = (now: boolean) => {
    // Changing the choice drops the sanction, so going to no violation and back starts it empty.
    // The rule, the switches and the note are kept. Picking the current choice again clears
    // nothing.
    if (now !== isViolation) setSanction(emptySanction)
    setIsViolation(now)
  }
  const submit = async () => {
    // A note of nothing but spaces trims to an empty string and becomes undefined, so it counts as
    // no note.
    const said = present({ note: note.trim() || undefined })
    // The rule and the switches keep their state while hidden, so the dismissal is built
    // separately and carries just the note.
    const made: CaseDecision = isViolation
      ? { decision: 'violation', reason, removeContent, strike, ...present({ sanction: draft }), ...said }
      : { decision: 'dismiss', ...said }
    // onSent has to wait for send: if send throws, isSent stays false and a case closed by
    // somebody else still shows the conflict.
    await send({ caseId: id, made })
    onSent()
  }
  return (
    <Form onSubmit={() => isWhole && runUserAction(submit)}>
      <Segments
        label={t.decision}
        options={[
          { value: true, label: t.violation },
          { value: false, label: t.noViolation },
        ]}
        value={isViolation}
        onChanged={judge}
      />
      {isViolation && (
        <>
          <SelectField
            label={t.rule}
            options={reportReasons.map(value => ({ value, label: reportReasonLabel(l10n, value) }))}
            value={reason}
            onChanged={setReason}
          />
          <div className={styles.switches}>
            <AppSwitchListTile
              title={t.remove}
              subtitle={t.removeMeaning}
              value={removeContent}
              onChanged={setRemoveContent}
            />
            <AppSwitchListTile
              title={t.strike}
              subtitle={t.strikeMeaning}
              value={strike}
              onChanged={setStrike}
            />
          </div>
          {isThere && <SanctionForm fields={sanction} onChanged={setSanction} allowNone />}
        </>
      )}
      <TextArea
        label={t.note}
        minLines={2}
        maxLines={4}
        maxLength={decisionNoteMax}
        value={note}
        onChanged={setNote}
      />
      <Button type="submit" disabled={!isWhole}>
        {t.submit}
      </Button>
    </Form>
  )
}
