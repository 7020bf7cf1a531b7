/*
 * Keeps the strikes of all members in memory and derives from their number what follows a
 * violation. The number is never stored: each reading goes through the list with the present time
 * and rules, so strikes lapse by themselves and a withdrawn one stops counting at once.
 * `consequence` only reads, so a new strike must be given before it is asked.
 */
import { Refusal } from '../../kit/refusal'
import type { World } from '../../world'
import { AuditLog, aboutMember } from './audit_log'
import type { Reason } from './reports'
import { day, type NewSanction } from './sanctions'

export interface Strike {
  readonly id: string
  readonly memberId: string
  readonly reason: Reason
  readonly createdAt: number
  /**
   * A withdrawn strike stays in the list with this time set; null means that it was not withdrawn,
   * though it may have lapsed.
   */
  revokedAt: number | null
}

/** What counts against a member for a while. */
export class Strikes {
  /** The latest first. */
  #all: Strike[] = []

  constructor(private readonly world: World) {}

  /**
   * `createdAt` may lie in the past, hence the sorting. Unlike `give`, this writes nothing to the
   * audit log.
   */
  add(memberId: string, reason: Reason, createdAt = Date.now()): Strike {
    const strike = { id: crypto.randomUUID(), memberId, reason, createdAt, revokedAt: null }
    this.#all = [strike, ...this.#all].sort((a, b) => b.createdAt - a.createdAt)
    return strike
  }

  give(memberId: string, reason: Reason, actorId: string) {
    this.add(memberId, reason)
    // Counted after adding, so a member's first strike is logged as 1.
    const meta = { reason, strikes: this.count(memberId) }
    this.world.part(AuditLog).add({ action: 'strike.create', actorId, ...aboutMember(memberId), meta })
  }

  /** The sanction that the service adds to a violation by itself. From so many strikes on, an admin decides instead. */
  consequence(memberId: string, reason: Reason, isStruck: boolean): NewSanction | undefined {
    // This comes before the count is looked at, so the ban follows even without a strike or beyond
    // the limit.
    if (reason === 'CHILD_SAFETY')
      return { type: 'BAN', reason: { kind: 'childSafety' }, lastsMs: null, needsAdminReview: true }
    const { escalationStrikes, strikeWindowDays: windowDays } = this.world.config.rules.moderation
    const strikes = this.count(memberId)
    if (!isStruck || strikes >= escalationStrikes) return undefined
    const why = { kind: 'strikes', strikes, windowDays } as const
    // With `escalationStrikes` at 4, the first strike brings a warning, the second and third a
    // mute of one day, and the fourth nothing from here.
    return strikes === 1
      ? { type: 'WARNING', reason: why, lastsMs: null }
      : { type: 'MUTE', reason: why, lastsMs: day }
  }

  withdraw(strike: Strike, actorId: string) {
    // A second withdrawal changes nothing, so the first time stands and the log gets one entry.
    if (strike.revokedAt !== null) return
    strike.revokedAt = Date.now()
    this.world
      .part(AuditLog)
      .add({ action: 'strike.revoke', actorId, ...aboutMember(strike.memberId), meta: {} })
  }

  find(id: string): Strike {
    const strike = this.#all.find(each => each.id === id)
    if (!strike) throw new Refusal(404, 'not_found')
    return strike
  }

  of(memberId: string): Strike[] {
    return this.#all.filter(each => each.memberId === memberId)
  }

  /** How many strikes each member has now. */
  get counts(): ReadonlyMap<string, number> {
    // The comparison below is strict: with a window of 90 days, a strike exactly that old no
    // longer counts.
    const since = Date.now() - this.world.config.rules.moderation.strikeWindowDays * day
    const counts = new Map<string, number>()
    for (const { memberId, createdAt, revokedAt } of this.#all)
      if (revokedAt === null && createdAt > since) counts.set(memberId, (counts.get(memberId) ?? 0) + 1)
    return counts
  }

  /**
   * Members without a strike in force are missing from the map, hence the 0.
   */
  count(memberId: string) {
    return this.counts.get(memberId) ?? 0
  }
}
