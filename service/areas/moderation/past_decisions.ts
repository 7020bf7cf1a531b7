/*
 * Writes a history of settled cases, with the strikes, sanctions and audit entries that belong to
 * them. For each row of past it files a report in the name of a crowd member and marks the case as
 * settled. Then it either logs a dismissal or adds a strike and a sanction and logs those. Times
 * are counted back from now, so the history has the same age at each start. The ladder reasons are
 * written by hand and must agree with the rows.
 */
import type { World } from '../../world'
import type { FirstPeople } from '../people/first_people'
import { AuditLog, aboutMember, type NewEntry } from './audit_log'
import { Cases } from './cases'
import { longGone } from './examples'
import type { Reason } from './reports'
import { day, imposed, type NewSanction, Sanctions } from './sanctions'
import { Strikes } from './strikes'

interface Past {
  readonly daysAgo: number
  /** The author, by their place in the crowd. */
  readonly guest: number
  readonly text: string
  readonly why: Reason
  readonly note?: string
  /** What was imposed beside a strike. Absent: it was no violation. */
  readonly sanction?: NewSanction
}

/**
 * The number must fit the guest's rows in past: 7001 gets laddered(1) at 41.2 days and laddered(2)
 * at 21.7, which is within the 90 days.
 */
const laddered = (strikes: number) => ({ kind: 'strikes', strikes, windowDays: 90 }) as const
const firstWarning: NewSanction = { type: 'WARNING', reason: laddered(1), lastsMs: null }
const firstMute: NewSanction = { type: 'MUTE', reason: laddered(2), lastsMs: day }
const adverts = { kind: 'staff', text: 'Реклама ставок под чужими публикациями' } as const
const longMute: NewSanction = { type: 'MUTE', reason: adverts, lastsMs: 30 * day }
const shutOut: NewSanction = {
  ...{ type: 'BAN', reason: { kind: 'childSafety' }, lastsMs: null },
  needsAdminReview: true,
}

const past: readonly Past[] = [
  { daysAgo: 41.2, guest: 7001, text: 'Ставки без риска', why: 'SPAM', sanction: firstWarning },
  { daysAgo: 33.4, guest: 7002, text: 'What an ugly boat', why: 'HARASSMENT', note: 'It is about the boat' },
  { daysAgo: 21.7, guest: 7001, text: 'Ставки! Пишите в личку', why: 'SPAM', sanction: firstMute },
  { daysAgo: 12.1, guest: 7001, text: 'Последний день бонусов', why: 'SCAM', sanction: longMute },
  { daysAgo: 5.6, guest: 7003, text: 'Pictures for those who ask', why: 'CHILD_SAFETY', sanction: shutOut },
  { daysAgo: 1.3, guest: 7004, text: 'Сам такой', why: 'HARASSMENT', note: 'Друзья шутят' },
]

/** What the staff have decided before the world began, also what no screen of theirs can do. */
export function pastDecisions({ people, crowd }: FirstPeople, world: World) {
  const [cases, strikes, sanctions] = [world.part(Cases), world.part(Strikes), world.part(Sanctions)]
  // Both roles must occur among people, or this throws on undefined.
  const [moderator, admin] = ['MODERATOR', 'ADMIN'].map(role => people.find(each => each.role === role)!.id)
  let written = 0
  // Never two entries in one millisecond: their order would be another one at each start.
  const log = (daysAgo: number, entry: NewEntry) =>
    world.part(AuditLog).add({ ...entry, at: Math.floor(Date.now() - daysAgo * day) + ++written })

  for (const { daysAgo, guest, text, why: reason, note, sanction } of past) {
    const at = Date.now() - daysAgo * day
    const subjectId = crowd[guest]!
    const thing = longGone(subjectId, { text, postCaption: null })
    // The reporter sits 1000 places further on, so the crowd must reach at least index 8004. The
    // report lies half a day before the decision: 41.7 days back for 41.2.
    const report = { reporterId: crowd[guest + 1000]!, reason, details: null, createdAt: at - day / 2 }
    const found = cases.report('COMMENT', crypto.randomUUID(), thing, report)
    const about = { actorId: moderator!, target: { type: 'case', id: found.id }, subjectId }
    const status = sanction ? 'ACTIONED' : 'DISMISSED'
    Object.assign(found, { status, assigneeId: moderator, note: note ?? null, resolvedAt: at })
    // A hundredth of a day more puts the assignment 14.4 minutes before the decision.
    log(daysAgo + 0.01, { action: 'case.assign', ...about })
    if (!sanction) {
      log(daysAgo, { action: 'case.resolve', ...about, meta: { decision: 'DISMISS', note } })
      continue
    }
    strikes.add(subjectId, reason, at)
    // Strikes up to and including this row: 7001 has 1 at 41.2 days, 2 at 21.7 and 3 at 12.1. The
    // filter ignores whether a row was dismissed, so it relies on guests with strikes having no
    // dismissed rows.
    const count = past.filter(each => each.guest === guest && each.daysAgo >= daysAgo).length
    // A sanction in the staff's words names the moderator as issuer; the others have a null
    // issuer, and their type is logged as ladder.
    const isOwn = sanction.reason.kind === 'staff'
    const issued = { ...sanction, createdAt: at, issuerId: isOwn ? moderator! : null }
    sanctions.add(subjectId, issued)
    log(daysAgo, imposed(subjectId, issued))
    log(daysAgo, {
      ...{ action: 'case.resolve', ...about },
      meta: {
        decision: 'VIOLATION',
        reason,
        removed: true,
        strikes: count,
        ...(!isOwn && { ladder: sanction.type }),
      },
    })
  }

  log(60, { action: 'user.role.set', ...aboutMember(moderator!), meta: { role: 'MODERATOR', via: 'cli' } })
  const invite = { type: 'invite', id: crypto.randomUUID() }
  log(59, { action: 'invite.issue', target: invite, meta: { uses: 60, via: 'cli' } })
  const moderators = { type: 'invite_policy', id: 'moderators' }
  log(50, {
    ...{ action: 'invite.moderator_limit.set', actorId: admin!, target: moderators },
    meta: { previous: null, limit: 20 },
  })
  log(8, {
    ...{ action: 'account.restore', actorId: admin!, ...aboutMember(crowd[7005]!) },
    meta: {
      ...{ posts: 12, follows: 48, comments: 31, invites: 1, postTags: 0, postLikes: 205, commentLikes: 0 },
      ...{ avatar: true, sessionsRestored: false, historicalHighlightFileUnavailable: true },
    },
  })
}
