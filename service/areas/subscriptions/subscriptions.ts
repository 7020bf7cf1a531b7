import type { World } from '../../world'
import type { Member } from '../people/members'

const month = 30 * 24 * 3600 * 1000
/** In milliseconds: timers count no further. */
const longestWait = 2 ** 31 - 1

/** Until when each member has Tavo+. The flag that everybody sees follows from it. */
export class Subscriptions {
  readonly #ends = new Map<string, number>()
  readonly #beginning = Date.now()

  constructor(private readonly world: World) {
    world.news.on('changed', (member, before) => {
      if (member.hasTavoPlus === before.hasTavoPlus) return
      const isKnown = member.hasTavoPlus === this.#left(member.id) > 0
      if (!isKnown) this.#ends.set(member.id, Date.now() + (member.hasTavoPlus ? month : 0))
      this.#tell(member)
    })
    world.news.on('leaving', ({ id }) => void this.#ends.delete(id))
  }

  /** Undefined for whoever has none. */
  endOf(member: Member): number | undefined {
    return member.hasTavoPlus ? (this.#ends.get(member.id) ?? this.#beginning + month) : undefined
  }

  /** Adds months to what is left of a subscription. */
  extend(member: Member, months: number) {
    const end = new Date(Math.max(this.endOf(member) ?? 0, Date.now()))
    end.setMonth(end.getMonth() + months)
    this.endAt(member, end.getTime())
  }

  endAt(member: Member, end: number) {
    this.#ends.set(member.id, end)
    const hasTavoPlus = end > Date.now()
    if (hasTavoPlus === member.hasTavoPlus) this.#tell(member)
    else this.world.change(member, { hasTavoPlus })
    if (hasTavoPlus) this.#endInTime(member, end)
  }

  #endInTime(member: Member, end: number) {
    const wait = end - Date.now()
    if (wait > longestWait) return
    const timer = setTimeout(() => {
      // The subscription may have been prolonged meanwhile.
      if (this.#ends.get(member.id) === end) this.world.change(member, { hasTavoPlus: false })
    }, wait)
    timer.unref()
  }

  #left(memberId: string) {
    return (this.#ends.get(memberId) ?? 0) - Date.now()
  }

  #tell(member: Member) {
    const expiresAt = new Date(this.endOf(member) ?? Date.now()).toISOString()
    this.world.realtime.emit(member.id, 'subscription:changed', { expiresAt })
  }
}
