import { randomInt } from 'node:crypto'
import { pageAfter } from '../../kit/paging'
import { Refusal } from '../../kit/refusal'
import type { World } from '../../world'

/** How many a member may bring along, if nothing else is said. */
const usualLimit = 5
/** Without those that are taken for each other. */
const letters = 'ABCDEFGHJKLMNPQRSTUVWXYZ23456789'

interface Invitation {
  readonly id: string
  readonly code: string
  /** Tavo itself invites where there is none. */
  readonly inviterId: string | null
  readonly maxUses: number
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
  /** The one that a member hands out now. */
  readonly #current = new Map<string, Invitation>()
  readonly #limits = new Map<string, number>()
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
    { maxUses = 1_000_000, expiresAt = null as number | null } = {},
  ) {
    const fresh = { id: crypto.randomUUID(), createdAt: Date.now(), uses: 0 }
    const invitation = { ...fresh, code, inviterId, maxUses, expiresAt }
    this.#byCode.set(code, invitation)
    return invitation
  }

  /** Gives a member an invitation of their own, in place of the one before. */
  own(memberId: string, code = this.#freeCode(), limit = this.#limitOf(memberId)) {
    const before = this.#current.get(memberId)
    if (before) this.#byCode.delete(before.code)
    this.#limits.set(memberId, limit)
    const invitation = this.add(code, memberId, { maxUses: limit })
    this.#current.set(memberId, invitation)
    return invitation
  }

  /** The one with this code, if somebody can still come in with it. */
  find(given: string): Invitation {
    const found = this.#byCode.get(given.replace(/[\s-]/g, '').toUpperCase())
    if (!found) throw new Refusal(400, 'invite_invalid')
    const { inviterId, uses, maxUses, expiresAt } = found
    if (expiresAt !== null && expiresAt < Date.now()) throw new Refusal(400, 'invite_expired')
    if (uses >= maxUses || (inviterId !== null && this.#placesLeft(inviterId) === 0))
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

  joined(inviterId: string, cursor?: string) {
    const all = this.#joinedWith(inviterId)
    const { members } = this.world
    const { items, nextCursor } = pageAfter(all, cursor, ({ at, memberId }) => `${at} ${memberId}`)
    return { items: items.map(({ memberId }) => members.summary(members.get(memberId))), nextCursor }
  }

  mine(memberId: string) {
    const joined = this.#joinedWith(memberId).length
    const max = this.#limitOf(memberId)
    if (this.#placesLeft(memberId) === 0) return { joined, max, invite: null }
    const { inviterId: _, createdAt, ...invitation } = this.#current.get(memberId) ?? this.own(memberId)
    const url = `${this.world.config.rules.invites.linkBase}/${invitation.code}`
    const times = { createdAt: new Date(createdAt).toISOString(), revokedAt: null }
    return { joined, max, invite: { ...invitation, ...times, url, active: true } }
  }

  renew(memberId: string) {
    if (this.#placesLeft(memberId) === 0) throw new Refusal(409, 'invites_limit')
    this.own(memberId)
    return this.mine(memberId)
  }

  #joinedWith(id: string) {
    return this.#joined.filter(({ inviterId }) => inviterId === id)
  }

  #limitOf(memberId: string) {
    return this.#limits.get(memberId) ?? usualLimit
  }

  #placesLeft(memberId: string) {
    return Math.max(0, this.#limitOf(memberId) - this.#joinedWith(memberId).length)
  }

  #freeCode(): string {
    const { codeLength } = this.world.config.rules.invites
    const code = Array.from({ length: codeLength }, () => letters[randomInt(letters.length)]).join('')
    return this.#byCode.has(code) ? this.#freeCode() : code
  }
}
