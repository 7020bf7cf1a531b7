import { Refusal } from '../../kit/refusal'
import type { World } from '../../world'
import { Inbox } from '../notifications/inbox'
import { AuditLog, aboutMember, type NewEntry } from './audit_log'

export const sanctionTypes = ['WARNING', 'MUTE', 'STREAM_BAN', 'BAN'] as const
export type SanctionType = (typeof sanctionTypes)[number]

export type SanctionReason =
  | { readonly kind: 'staff'; readonly text: string }
  | { readonly kind: 'strikes'; readonly strikes: number; readonly windowDays: number }
  | { readonly kind: 'childSafety' }

export interface Sanction {
  readonly id: string
  readonly memberId: string
  readonly type: SanctionType
  readonly reason: SanctionReason
  readonly createdAt: number
  /** null: it has no end. */
  readonly expiresAt: number | null
  revokedAt: number | null
  /** null: the service itself. */
  readonly issuerId: string | null
  readonly needsAdminReview: boolean
  /** The member has not seen it yet. */
  isPending: boolean
}

export interface NewSanction extends Pick<Sanction, 'type' | 'reason'> {
  /** null: without an end. */
  readonly lastsMs: number | null
  readonly createdAt?: number
  readonly issuerId?: string | null
  readonly needsAdminReview?: boolean
}

/** The code with which the service refuses what a sanction forbids. */
const refusals = { MUTE: 'muted', STREAM_BAN: 'stream_banned', BAN: 'banned' } as const

export const day = 24 * 3600 * 1000
const written = (time: number | null) => (time === null ? null : new Date(time).toISOString())

export const isInForce = ({ revokedAt, expiresAt }: Sanction) =>
  revokedAt === null && (expiresAt === null || expiresAt > Date.now())

/** The entry of the audit log about a new sanction. */
export function imposed(memberId: string, { type, reason, lastsMs, issuerId = null }: NewSanction): NewEntry {
  const days = lastsMs === null ? null : lastsMs / day
  const isInDays = type !== 'WARNING' && (days === null || Number.isInteger(days))
  const meta = { type, ...(isInDays && { days }), reason }
  return { action: 'sanction.create', actorId: issuerId, ...aboutMember(memberId), meta }
}

/** What members may not do for a while, and why. */
export class Sanctions {
  /** The latest first. */
  #all: Sanction[] = []

  constructor(private readonly world: World) {}

  add(memberId: string, { lastsMs, createdAt = Date.now(), ...fields }: NewSanction): Sanction {
    const sanction = {
      ...{ id: crypto.randomUUID(), memberId, createdAt, revokedAt: null },
      ...{ issuerId: null, needsAdminReview: false, isPending: false, ...fields },
      expiresAt: lastsMs === null ? null : createdAt + lastsMs,
    }
    this.#all = [sanction, ...this.#all].sort((a, b) => b.createdAt - a.createdAt)
    return sanction
  }

  /** Takes effect at once, and the member is told by every road. */
  issue(memberId: string, fields: NewSanction): Sanction {
    const sanction = this.add(memberId, fields)
    sanction.isPending = true
    const { type, expiresAt } = sanction
    this.world.part(AuditLog).add(imposed(memberId, fields))
    this.world.realtime.emit(memberId, 'moderation:sanction', { sanction: this.view(sanction) })
    this.#note(sanction, `SANCTION_${type}`, expiresAt)
    if (type === 'BAN') this.world.logins.closeAll(memberId)
    return sanction
  }

  lift(sanction: Sanction, actorId: string) {
    if (sanction.revokedAt !== null) return
    sanction.revokedAt = Date.now()
    sanction.isPending = false
    const { memberId, type } = sanction
    const about = { actorId, ...aboutMember(memberId) }
    this.world.part(AuditLog).add({ action: 'sanction.revoke', ...about, meta: { type } })
    this.#note(sanction, 'SANCTION_REVOKED', null)
  }

  find(id: string): Sanction {
    const sanction = this.#all.find(each => each.id === id)
    if (!sanction) throw new Refusal(404, 'not_found')
    return sanction
  }

  of(memberId: string): Sanction[] {
    return this.#all.filter(each => each.memberId === memberId)
  }

  get inForce(): Sanction[] {
    return this.#all.filter(isInForce)
  }

  /** Of several sanctions of this type, the one that lasts longest. */
  longest(memberId: string, type: SanctionType): Sanction | undefined {
    const end = ({ expiresAt }: Sanction) => expiresAt ?? Number.POSITIVE_INFINITY
    return this.of(memberId)
      .filter(each => each.type === type && isInForce(each))
      .sort((a, b) => end(b) - end(a))[0]
  }

  /** Refuses a sanctioned member: MUTE keeps them from writing, STREAM_BAN from going live, BAN from everything. */
  check(memberId: string, type: keyof typeof refusals) {
    const sanction = this.longest(memberId, type)
    if (!sanction) return
    const { reason, expiresAt } = sanction
    const details = { until: written(expiresAt), ...(type === 'BAN' && { reason }) }
    throw new Refusal(403, refusals[type], details)
  }

  /** What the member has not seen yet, the oldest first. */
  pending(memberId: string) {
    return this.of(memberId)
      .filter(each => each.isPending)
      .reverse()
  }

  /** A sanction as its member sees it: who gave it stays unsaid. */
  view(sanction: Sanction) {
    const { id, type, reason, createdAt, expiresAt, revokedAt, needsAdminReview } = sanction
    return {
      ...{ id, type, reason, needsAdminReview },
      createdAt: written(createdAt),
      expiresAt: written(expiresAt),
      revokedAt: written(revokedAt),
      active: isInForce(sanction),
    }
  }

  viewForStaff = (sanction: Sanction) => ({ ...this.view(sanction), issuerId: sanction.issuerId })

  #note({ memberId, reason }: Sanction, kind: string, until: number | null) {
    this.world.part(Inbox).notify(memberId, { kind, reason, until: written(until) })
  }
}
