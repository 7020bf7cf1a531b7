import { sessionUserIdProvider } from '@/core/auth/session'
import type { Events } from '@/core/events'
import { Controller, controllerProvider } from '@/platform/container/container'
import { Turns } from '@/platform/time/turns'
import {
  allowanceChangesProvider,
  type CaseChange,
  caseChangesProvider,
  standingChangesProvider,
} from '../data/staff_changes'
import { type StaffRepository, staffRepositoryProvider } from '../data/staff_repository'
import type { StaffRole } from '../domain/staff_user'

interface Needs {
  readonly staff: StaffRepository
  readonly cases: Events<CaseChange>
  readonly standing: Events<void>
  readonly allowances: Events<void>
  readonly myId: string
}

/**
 * What staff change while they wait; decisions, sanctions and badges leave as parcels. The state holds the ids of cases
 * that are being taken, of sanctions and strikes that are being lifted, and of members who get another role: a second
 * press does nothing.
 */
export class StaffActions extends Controller<ReadonlySet<string>> {
  readonly #settings = new Turns()
  /** The ids of cases that this member has decided. */
  readonly #decided = new Set<string>()

  constructor(private readonly needs: Needs) {
    super(new Set())
    needs.cases.listen(({ id, outcome: { status = 'open' } }) => {
      if (status !== 'open') this.#decided.add(id)
    })
  }

  /** Gives the case to the signed-in member, also when somebody else has it. */
  assign(id: string) {
    const { staff, cases, myId: assigneeId } = this.needs
    return this.#once(
      id,
      () =>
        staff.assignCase(id).catch(error => {
          // Once the member has decided the case, it no longer matters that it could not be taken.
          if (!this.#decided.has(id)) throw error
        }),
      isDone => cases.tell({ id, outcome: isDone ? { assigneeId } : {} }),
    )
  }

  liftSanction(id: string) {
    return this.#once(id, () => this.needs.staff.liftSanction(id), this.#toldOfStanding)
  }

  liftStrike(id: string) {
    return this.#once(id, () => this.needs.staff.liftStrike(id), this.#toldOfStanding)
  }

  setRole(memberId: string, role: StaffRole) {
    return this.#once(memberId, () => this.needs.staff.setRole(memberId, role), this.#toldOfStanding)
  }

  setInvitationPolicy(perPerson: number) {
    return this.#set('all', () => this.needs.staff.setInvitationPolicy(perPerson), this.#toldOfAllowances)
  }

  setInvitationLimit(memberId: string, limit: number) {
    return this.#set(
      memberId,
      () => this.needs.staff.setInvitationLimit(memberId, limit),
      this.#toldOfAllowances,
    )
  }

  clearInvitationLimit(memberId: string) {
    return this.#set(memberId, () => this.needs.staff.clearInvitationLimit(memberId), this.#toldOfAllowances)
  }

  readonly #toldOfStanding = () => this.needs.standing.tell()
  readonly #toldOfAllowances = () => this.needs.allowances.tell()

  async #once(id: string, request: () => Promise<void>, told: (isDone: boolean) => void) {
    if (this.state.has(id)) return
    this.state = new Set([...this.state, id])
    try {
      await thenTell(request, told)
    } finally {
      this.state = new Set([...this.state].filter(each => each !== id))
    }
  }

  /** Changes to one member wait for one another, so that the last wish holds. */
  #set(whose: string, request: () => Promise<void>, told: () => void) {
    return this.#settings.take(whose, () => thenTell(request, told))
  }
}

async function thenTell(request: () => Promise<void>, told: (isDone: boolean) => void) {
  let isDone = false
  try {
    await request()
    isDone = true
  } finally {
    // Also after a failure: somebody else was quicker, or only the answer was lost.
    told(isDone)
  }
}

export const staffActionsProvider = controllerProvider(
  'staffActions',
  ref =>
    new StaffActions({
      staff: ref.watch(staffRepositoryProvider),
      cases: ref.watch(caseChangesProvider),
      standing: ref.watch(standingChangesProvider),
      allowances: ref.watch(allowanceChangesProvider),
      myId: ref.watch(sessionUserIdProvider) ?? '',
    }),
  // What was pressed is done, also when its page is left at once.
  { keepAlive: true },
)
