/*
 * Keeps the moderation cases in memory, from the first report to the decision. Reports about one
 * thing gather in its open case; once that is decided, a new report opens another. A decision
 * passes the checks in #undecided first, then treats the content, then the author, and is logged
 * last with what came of both. Hiding, strikes and sanctions are carried out by the thing and by
 * other parts of the world, while this class settles their order, tells the author and signals the
 * staff.
 */
import { datedId } from '../../kit/random'
import { ifThere, Refusal } from '../../kit/refusal'
import type { World } from '../../world'
import { Inbox } from '../notifications/inbox'
import { AuditLog } from './audit_log'
import { priorityOf, type Reason, type Report, type TargetType, topReason, withEarlier } from './reports'
import { type NewSanction, Sanctions } from './sanctions'
import { Staff } from './staff'
import { Strikes } from './strikes'
import type { Thing } from './things'

export const statuses = ['OPEN', 'ACTIONED', 'DISMISSED'] as const

export interface Case {
  readonly id: string
  readonly targetType: TargetType
  readonly targetId: string
  readonly thing: Thing
  readonly createdAt: number
  /** The latest first, one of each member. */
  reports: readonly Report[]
  status: (typeof statuses)[number]
  /** The service itself has hidden it, until somebody decides. */
  isAutoHidden: boolean
  /**
   * Undoes the automatic hiding. Set by hide and dropped with the decision, so it runs once at
   * most.
   */
  bringBack: (() => void) | undefined
  assigneeId: string | null
  note: string | null
  resolvedAt: number | null
}

export interface Violation {
  readonly decision: 'VIOLATION'
  readonly reason: Reason
  readonly removeContent: boolean
  readonly strike: boolean
  /**
   * Takes the place of the consequence that the strikes would bring.
   */
  readonly sanction?: NewSanction
  readonly note?: string
}

export type Decision = Violation | { readonly decision: 'DISMISS'; readonly note?: string }

/** Later than any case. Counted back from here, the oldest case has the highest number. */
const endOfTime = 1e14
/**
 * Makes numbers of up to 15 digits compare correctly as text: 7 becomes 000000000000007, and
 * endOfTime itself has exactly 15 digits.
 */
const padded = (number: number) => String(number).padStart(15, '0')

/** What was reported, and what became of it. */
export class Cases {
  readonly #all = new Map<string, Case>()
  readonly #log: AuditLog
  readonly #sanctions: Sanctions
  readonly #strikes: Strikes
  readonly #staff: Staff

  constructor(private readonly world: World) {
    this.#log = world.part(AuditLog)
    this.#sanctions = world.part(Sanctions)
    this.#strikes = world.part(Strikes)
    this.#staff = world.part(Staff)
  }

  /** Adds a report to the open case about the same thing, in which each member counts once. */
  report(targetType: TargetType, targetId: string, thing: Thing, report: Report): Case {
    // The search by id also matches cases about anything made by a member with this id, so target
    // and type are checked again.
    const open = this.about(targetId).find(
      each => each.status === 'OPEN' && each.targetId === targetId && each.targetType === targetType,
    )
    const found = open ?? this.#open(targetType, targetId, thing, report.createdAt)
    // Reports of the service have null as their reporter, so they too count once for each case.
    const earlier = found.reports.find(each => each.reporterId === report.reporterId)
    found.reports = [withEarlier(report, earlier), ...found.reports.filter(each => each !== earlier)]
    this.#tellStaff()
    return found
  }

  #open(targetType: TargetType, targetId: string, thing: Thing, createdAt: number): Case {
    const opened: Case = {
      ...{ id: datedId(createdAt), targetType, targetId, thing, createdAt },
      ...{ reports: [], status: 'OPEN', assigneeId: null, note: null, resolvedAt: null },
      ...{ isAutoHidden: false, bringBack: undefined },
    }
    this.#all.set(opened.id, opened)
    for (const id of thing.mediaIds) this.#keepForStaff(id)
    return opened
  }

  /** Lets the moderators see a reported medium, also one that only the two members of a chat may see. */
  #keepForStaff(mediaId: string) {
    const media = this.world.storage.find(mediaId)
    if (!media) return
    media.isEvidence = true
    const { mayRead } = media
    // The old rule is taken out first, because a function that read media.mayRead when called
    // would find itself there and never end. A medium without a rule gets none.
    if (mayRead) media.mayRead = id => mayRead(id) || this.#staff.has(id, 'reports.review')
  }

  #find(id: string): Case {
    const found = this.#all.get(id)
    if (!found) throw new Refusal(404, 'not_found')
    return found
  }

  /** Refuses the staff cases about themselves: nobody reads who has reported them, and in what words. */
  seenBy(staffId: string, id: string): Case {
    const found = this.#find(id)
    if (found.thing.authorId === staffId) throw new Refusal(403, 'own_record')
    return found
  }

  /** All cases about the thing with this id, or about whatever the member with this id has made. */
  about(id: string) {
    return [...this.#all.values()].filter(({ targetId, thing }) => [targetId, thing.authorId].includes(id))
  }

  /** Open cases: the gravest first, and of those the oldest. Decided ones: the latest decision first. */
  with(status: Case['status'], staffId: string): Case[] {
    return [...this.#all.values()]
      .filter(each => each.status === status && each.thing.authorId !== staffId)
      .sort((a, b) => (this.placeOf(a) < this.placeOf(b) ? 1 : -1))
  }

  /**
   * The key for a descending sort: priority, then time, then id to settle ties. Of two open cases
   * created at 1000 and 2000, the first has the higher endOfTime - createdAt and so comes first.
   * Decided cases use resolvedAt as it is, which puts the latest on top.
   */
  placeOf = (each: Case) =>
    `${padded(this.#priorityOf(each))} ${padded(each.resolvedAt ?? endOfTime - each.createdAt)} ${each.id}`

  #priorityOf({ status, reports }: Case) {
    // Decided cases all get 0, so time alone orders them.
    return status === 'OPEN' ? priorityOf(reports) : 0
  }

  assign(id: string, staffId: string) {
    const found = this.#undecided(id, staffId)
    // Assigning it to the same person again leaves no entry and sends no signal. Somebody else's
    // case is taken over.
    if (found.assigneeId === staffId) return
    found.assigneeId = staffId
    this.#write('case.assign', found, staffId)
    this.#tellStaff()
  }

  /** Carries out a decision, with what the service adds of itself. */
  resolve(id: string, staffId: string, decision: Decision) {
    const found = this.#undecided(id, staffId)
    const isViolation = decision.decision === 'VIOLATION'
    // The result is not used. The call is there to throw if the author is gone, which has to
    // happen before the case changes.
    if (isViolation && decision.sanction) this.world.members.get(found.thing.authorId)
    // Nothing in this method awaits, so a second decision finds the new status and is refused with
    // 409.
    found.status = isViolation ? 'ACTIONED' : 'DISMISSED'
    found.note = decision.note ?? null
    found.resolvedAt = Date.now()
    const { note } = decision
    // The order of the spreads is the order of the deeds: content first, then author, each with
    // its own log entries before the one for the case.
    const meta = {
      decision: decision.decision,
      ...(isViolation && { reason: decision.reason }),
      ...(note && { note }),
      ...this.#treatContent(found, staffId, isViolation && decision.removeContent),
      ...(isViolation && this.#treatAuthor(found, staffId, decision)),
    }
    this.#write('case.resolve', found, staffId, meta)
    this.#tellStaff()
  }

  #undecided(id: string, staffId: string) {
    const found = this.seenBy(staffId, id)
    if (found.status !== 'OPEN') throw new Refusal(409, 'case_resolved')
    this.#staff.checkDecision(staffId, found.thing.authorId)
    return found
  }

  #treatContent(found: Case, staffId: string, isRemoved: boolean) {
    const { bringBack } = found
    found.bringBack = undefined
    // Hidden content is already away and its author told, so it is not removed twice. Otherwise
    // removed is false if the thing was no longer there.
    if (isRemoved) return { removed: found.isAutoHidden || this.#remove(found, staffId) !== null }
    // Reached by a dismissal, and also by a violation that leaves the content in place. There is
    // nothing to do if nothing was hidden or the author is gone.
    if (!bringBack || !this.world.members.find(found.thing.authorId)) return {}
    bringBack()
    this.#tellAuthor(found, staffId, 'content.restore', 'CONTENT_RESTORED')
    return { restored: true }
  }

  #treatAuthor({ thing }: Case, staffId: string, { reason, strike, sanction }: Violation) {
    const { authorId } = thing
    if (!this.world.members.find(authorId)) return {}
    // Given before the count and the consequence are worked out, so that both include the new
    // strike.
    if (strike) this.#strikes.give(authorId, reason, staffId)
    const strikes = this.#strikes.count(authorId)
    // Asked even without a strike, since the reason alone can lead to a sanction.
    const own = sanction ? undefined : this.#strikes.consequence(authorId, reason, strike)
    const issued = sanction ?? own
    if (issued) this.#sanctions.issue(authorId, issued)
    return {
      strikes,
      ...(own && { ladder: own.type }),
      escalated: this.#staff.escalated.includes(authorId),
    }
  }

  /** Hides the reported thing until somebody decides. */
  hide(found: Case) {
    found.isAutoHidden = true
    found.bringBack = this.#remove(found, null)?.bringBack
  }

  #remove(found: Case, staffId: string | null) {
    // Wrapped in an object so that a successful removal counts as one, whatever remove returns.
    const removed = ifThere(() => ({ bringBack: found.thing.remove() }))
    if (removed) this.#tellAuthor(found, staffId, 'content.hide', 'CONTENT_HIDDEN')
    return removed
  }

  #tellAuthor({ targetType, targetId, thing }: Case, actorId: string | null, action: string, kind: string) {
    // The log has types in lower case, so STORY_HIGHLIGHT becomes story_highlight, while the
    // notice keeps the original.
    const target = { type: targetType.toLowerCase(), id: targetId }
    this.#log.add({ action, target, actorId, subjectId: thing.authorId, meta: {} })
    this.world.part(Inbox).notify(thing.authorId, { kind, targetType, targetId })
  }

  #write(action: string, { id, thing }: Case, actorId: string, meta: object = {}) {
    this.#log.add({ action, target: { type: 'case', id }, actorId, subjectId: thing.authorId, meta })
  }

  #tellStaff() {
    for (const line of this.world.realtime.linesOf(undefined))
      if (this.#staff.has(line.memberId, 'reports.review')) line.emit('moderation:case')
  }

  summary(each: Case) {
    const { id, targetType, targetId, thing, status, reports, isAutoHidden, createdAt, assigneeId } = each
    return {
      ...{ id, targetType, targetId, status, assigneeId },
      priority: this.#priorityOf(each),
      reportsCount: reports.length,
      topReason: topReason(reports),
      autoHidden: isAutoHidden,
      createdAt: new Date(createdAt).toISOString(),
      targetUser: this.#staff.user(thing.authorId),
    }
  }

  /** The case as this member of the staff sees it. */
  details(each: Case, staffId: string) {
    // Reporters are named here, so callers have to go through seenBy first to keep them from the
    // member concerned.
    const { thing, reports, note, resolvedAt } = each
    const { authorId, snapshot, mediaIds } = thing
    return {
      ...this.summary(each),
      snapshot,
      media: mediaIds.map(id => this.world.storage.record(id)),
      reports: reports.map(({ reporterId, reason, details, createdAt }) => ({
        reason,
        details,
        source: reporterId === null ? 'AUTOMOD' : 'USER',
        reporter: this.#staff.user(reporterId),
        createdAt: new Date(createdAt).toISOString(),
      })),
      targetStrikes: this.#strikes.count(authorId),
      targetSanctions: this.#sanctions.of(authorId).map(this.#sanctions.viewForStaff),
      canDecide: this.#staff.canDecide(staffId, authorId),
      resolution: note,
      resolvedAt: resolvedAt === null ? null : new Date(resolvedAt).toISOString(),
    }
  }
}
