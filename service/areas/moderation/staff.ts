import { ifThere, Refusal } from '../../kit/refusal'
import type { World } from '../../world'
import type { Member } from '../people/members'
import type { Permission } from '../people/roles'
import { Sanctions } from './sanctions'
import { Strikes } from './strikes'

const forbidden = () => new Refusal(403, 'forbidden')

/** Who may decide what about whom, and members as the staff see them. */
export class Staff {
  readonly #sanctions: Sanctions
  readonly #strikes: Strikes
  /** What the staff still see of members who have left Tavo. */
  readonly #gone = new Map<string, Pick<Member, 'id' | 'role' | 'joinedAt'>>()

  constructor(private readonly world: World) {
    this.#sanctions = world.part(Sanctions)
    this.#strikes = world.part(Strikes)
    world.news.on('leaving', ({ id, role, joinedAt }) => this.#gone.set(id, { id, role, joinedAt }))
  }

  /** The options of a route for those who have all of these rights. */
  needs = (...rights: Permission[]) => ({
    onRequest: async ({ memberId }: { memberId: string }) => {
      for (const each of rights) this.check(memberId, each)
    },
  })

  has(memberId: string, right: Permission) {
    return this.world.members.find(memberId)?.permissions.includes(right) ?? false
  }

  /** Refuses whoever has none of these rights. */
  check(memberId: string, ...rights: Permission[]) {
    if (!rights.some(each => this.has(memberId, each))) throw forbidden()
  }

  /** Nobody decides about themselves, and only an admin about staff and in grave cases. */
  checkDecision(staffId: string, memberId: string) {
    if (staffId === memberId) throw new Refusal(403, 'own_record')
    const { members } = this.world
    if (members.get(staffId).role === 'ADMIN') return
    if ((members.find(memberId)?.role ?? 'USER') !== 'USER')
      throw new Refusal(403, 'staff_sanction_admin_only')
    if (this.#isEscalated(memberId)) throw forbidden()
  }

  canDecide(staffId: string, memberId: string) {
    return this.allows(() => this.checkDecision(staffId, memberId))
  }

  /** Whether a check passes. */
  allows(check: () => void) {
    return ifThere(() => [check()]) !== null
  }

  /** The members about whom only an admin may decide. */
  get escalated(): string[] {
    const { counts } = this.#strikes
    const waiting = this.#sanctions.inForce.filter(each => each.needsAdminReview)
    const all = new Set([...waiting.map(each => each.memberId), ...counts.keys()])
    return [...all].filter(each => this.#isEscalated(each))
  }

  #isEscalated(memberId: string) {
    const member = this.world.members.find(memberId)
    if (!member) return false
    const strikes = this.#strikes.count(memberId)
    const most = member.role === 'USER' ? this.world.config.rules.moderation.escalationStrikes : 1
    return (
      strikes >= most ||
      this.#sanctions.inForce.some(each => each.memberId === memberId && each.needsAdminReview)
    )
  }

  /** A member as the staff see them; null for one who has left. */
  user(id: string | null) {
    const member = id === null ? undefined : this.world.members.find(id)
    if (!member) return null
    const ban = this.#sanctions.longest(member.id, 'BAN')
    return {
      ...this.world.members.summary(member),
      role: member.role,
      status: ban ? 'BANNED' : 'ACTIVE',
      createdAt: new Date(member.joinedAt).toISOString(),
      bannedUntil: ban?.expiresAt ? new Date(ban.expiresAt).toISOString() : null,
    }
  }

  /** As `user`, but also for a member who has left. */
  record(id: string | null) {
    const gone = this.#gone.get(id ?? '')
    if (!gone) return this.user(id)
    return {
      id: gone.id,
      displayName: '',
      isVerified: false,
      hasTavoPlus: false,
      role: gone.role,
      status: 'DELETED',
      createdAt: new Date(gone.joinedAt).toISOString(),
    }
  }
}
