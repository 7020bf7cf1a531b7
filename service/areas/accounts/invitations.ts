import { randomInt } from 'node:crypto'
import { type Page, pageAfter } from '../../kit/paging'
import { Refusal } from '../../kit/refusal'
import type { World } from '../../world'

/** The most that anybody may be allowed to bring along. */
export const highestLimit = 1000
/** Without letters and digits that are taken for each other, such as O and 0. */
const letters = 'ABCDEFGHJKLMNPQRSTUVWXYZ23456789'

interface Invitation {
  readonly id: string
  readonly code: string
  /** null: Tavo itself invites. */
  readonly inviterId: string | null
  /** Absent: as many as its member may still bring along. */
  readonly maxUses?: number
  readonly createdAt: number
  readonly expiresAt: number | null
  uses: number
}

interface Joined {
  readonly memberId: string
  readonly inviterId: string
  readonly at: number
}

/** Who may come in, and who came with whose invitation. */
export class Invitations {
  readonly #byCode = new Map<string, Invitation>()
  /** The invitation that each member hands out now. */
  readonly #current = new Map<string, Invitation>()
  /** Only of members for whom the common limit does not hold. */
  readonly #limits = new Map<string, number>()
  /** How many a member may bring along, if nothing else is said. */
  commonLimit = 5
  /** The latest first. */
  #joined: Joined[] = []

  constructor(private readonly world: World) {
    world.news.on('leaving', ({ id }) => {
      this.#joined = this.#joined.filter(({ memberId }) => memberId !== id)
    })
  }

  add(
    code: string,
    inviterId: string | null,
    terms: Partial<Pick<Invitation, 'maxUses' | 'expiresAt'>> = {},
  ): Invitation {
    const fresh = { id: crypto.randomUUID(), createdAt: Date.now(), expiresAt: null, uses: 0 }
    const invitation = { ...fresh, code, inviterId, ...terms }
    this.#byCode.set(code, invitation)
    return invitation
  }

  /** Gives a member an invitation of their own, in place of the one before. */
  own(memberId: string, code = this.#freeCode()) {
    const before = this.#current.get(memberId)
    if (before) this.#byCode.delete(before.code)
    const invitation = this.add(code, memberId)
    this.#current.set(memberId, invitation)
    return invitation
  }

  /** null: the common limit holds again. */
  limit(memberId: string, limit: number | null) {
    if (limit === null) this.#limits.delete(memberId)
    else this.#limits.set(memberId, limit)
  }

  /** The invitation with this code, if somebody can still come in with it. */
  find(given: string): Invitation {
    const found = this.#byCode.get(given.replace(/[\s-]/g, '').toUpperCase())
    if (!found) throw new Refusal(400, 'invite_invalid')
    const { inviterId, uses, maxUses, expiresAt } = found
    if (expiresAt !== null && expiresAt < Date.now()) throw new Refusal(400, 'invite_expired')
    if (uses === maxUses || (inviterId !== null && this.allowance(inviterId).remaining === 0))
      throw new Refusal(400, 'invite_used_up')
    return found
  }

  use(invitation: Invitation, memberId: string) {
    invitation.uses++
    if (invitation.inviterId !== null) this.join(invitation.inviterId, memberId)
  }

  join(inviterId: string, memberId: string, at = Date.now()) {
    this.#joined = [{ memberId, inviterId, at }, ...this.#joined].sort((a, b) => b.at - a.at)
  }

  /** The latest first. */
  joined(inviterId: string, cursor?: string): Page<string> {
    const page = pageAfter(this.#joinedWith(inviterId), cursor, ({ at, memberId }) => `${at} ${memberId}`)
    return { ...page, items: page.items.map(({ memberId }) => memberId) }
  }

  mine(memberId: string) {
    const { limit, joined, remaining } = this.allowance(memberId)
    const max = this.#isAdmin(memberId) ? null : limit
    if (remaining === 0) return { joined, max, invite: null }
    const { inviterId: _, createdAt, ...invitation } = this.#current.get(memberId) ?? this.own(memberId)
    const url = `${this.world.config.rules.invites.linkBase}/${invitation.code}`
    const times = { createdAt: new Date(createdAt).toISOString(), revokedAt: null }
    return { joined, max, invite: { maxUses: limit, ...invitation, ...times, url, active: true } }
  }

  renew(memberId: string) {
    if (this.allowance(memberId).remaining === 0) throw new Refusal(409, 'invites_limit')
    this.own(memberId)
    return this.mine(memberId)
  }

  /** How many a member may bring along in all their life. For admins only the highest limit holds. */
  allowance(memberId: string) {
    const override = this.#limits.get(memberId) ?? null
    const limit = this.#isAdmin(memberId) ? highestLimit : (override ?? this.commonLimit)
    const joined = this.#joinedWith(memberId).length
    const remaining = Math.max(0, limit - joined)
    return { limit, override, defaultLimit: this.commonLimit, joined, remaining, maxLimit: highestLimit }
  }

  #isAdmin(memberId: string) {
    return this.world.members.find(memberId)?.role === 'ADMIN'
  }

  /** Whoever brought this member along, whoever brought those, and so on. */
  invitersOf(memberId: string): string[] {
    const inviterId = this.#joined.find(each => each.memberId === memberId)?.inviterId
    return inviterId === undefined ? [] : [inviterId, ...this.invitersOf(inviterId)]
  }

  /** How many came through this member: with their invitations, or with those of whom they brought along. */
  countTree(memberId: string): number {
    return this.#joinedWith(memberId).reduce((sum, each) => sum + 1 + this.countTree(each.memberId), 0)
  }

  #joinedWith(id: string) {
    return this.#joined.filter(({ inviterId }) => inviterId === id)
  }

  #freeCode(): string {
    const { codeLength } = this.world.config.rules.invites
    const code = Array.from({ length: codeLength }, () => letters[randomInt(letters.length)]).join('')
    return this.#byCode.has(code) ? this.#freeCode() : code
  }
}
