import { plural } from '@/core/l10n/texts'
import { path } from '@/core/network/api_path'
import { courierBy } from '@/core/outbox/courier_by'
import { watchWaiting } from '@/core/outbox/own_outbox'
import type { ParcelKind } from '@/core/outbox/parcel'
import { localStoreProvider } from '@/core/storage/account_stores'
import { family, provider } from '@/platform/container/container'
import { caseChangesProvider, standingChangesProvider } from '../../data/staff_changes'
import { type CaseDecision, readCaseDecision, writeCaseDecision } from '../../domain/case_decision'
import { decisionLocation } from '../../staff_locations'

interface Decided {
  readonly caseId: string
  readonly made: CaseDecision
}

/** Where a decision that was refused is noted, for its sheet. */
export const refusedDecision = (caseId: string) => `decision/${caseId}`

/** All members load this file, so the answer is not read here: that would bring along all that a case consists of. */
export const decisionParcels: ParcelKind<Decided, void> = {
  name: 'decision',
  counted: {
    en: n => plural(n, { one: `${n} decision`, other: `${n} decisions` }),
    ru: n => plural(n, { one: `${n} решение`, few: `${n} решения`, many: `${n} решений` }),
  },
  read: json => ({ caseId: json.text('caseId'), made: json.object('made', readCaseDecision) }),
  write: ({ caseId, made }) => ({ caseId, made: writeCaseDecision(made) }),
  lineOf: ({ caseId }) => `case ${caseId}`,
  courier: courierBy((api, { id: idempotencyKey, content: { caseId, made } }) =>
    api.send('POST', path`/moderation/cases/${caseId}/resolve`, {
      body: writeCaseDecision(made),
      idempotencyKey,
    }),
  ),
  end: provider('decisionsArrived', ref => {
    const cases = ref.watch(caseChangesProvider)
    const standing = ref.watch(standingChangesProvider)
    const store = ref.watch(localStoreProvider)
    return {
      arrived({ content: { caseId: id, made } }) {
        cases.tell({ id, outcome: { status: made.decision === 'violation' ? 'actioned' : 'dismissed' } })
        if (made.decision === 'violation') standing.tell()
      },
      refused({ content, failure }) {
        const id = content.caseId
        cases.tell({ id, outcome: {} })
        // Somebody else has decided the case first.
        if (failure?.code === 'case_resolved') return {}
        store.note(refusedDecision(id), decisionParcels.write(content))
        return { location: decisionLocation(id) }
      },
    }
  }),
}

/** The member's own decision about the case is on its way, or may be. */
export const isBeingDecidedProvider = family(
  'isBeingDecided',
  (ref, caseId: string) =>
    watchWaiting(ref, decisionParcels)?.some(({ content }) => content.caseId === caseId) ?? true,
)
