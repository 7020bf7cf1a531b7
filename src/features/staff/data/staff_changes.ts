import { sessionEvents } from '@/core/auth/session_events'
import type { CaseSummary } from '../domain/moderation_case'

// What staff change from this phone. Whoever shows such a thing asks the service again.

export interface CaseChange {
  readonly id: string
  /** What the change says about the case. */
  readonly outcome: Partial<CaseSummary>
}

export const caseChangesProvider = sessionEvents<CaseChange>('caseChanges')

/** Somebody's role, badge, sanctions or strikes. */
export const standingChangesProvider = sessionEvents<void>('standingChanges')

/** How many people somebody, or everybody, may invite. */
export const allowanceChangesProvider = sessionEvents<void>('allowanceChanges')
