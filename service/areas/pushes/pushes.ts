import type { World } from '../../world'
import type { Holder } from '../accounts/logins'

export type PushData = Record<string, string>

/** A push that has left for a phone. */
export interface Pushed {
  readonly memberId: string
  readonly token: string
  readonly data: PushData
  readonly at: number
}

/** Carries a push to a subscription. False: nobody will ever hear it there. */
export type Carry = (token: string, data: PushData) => Promise<boolean>

const longest = 3_900
const kept = 1_000
const isApple = (token: string) => token.includes('push.apple.com')

/** The phones of the members, and what they were sent. */
export class Pushes {
  /** Absent without web push: then pushes only reach open windows, over their live line. */
  carry: Carry | undefined
  readonly #registrations = new Map<string, Holder>()
  #sent: Pushed[] = []

  constructor(private readonly world: World) {
    world.news.on('loginEnded', ended => {
      for (const [token, { loginId }] of this.#registrations)
        if (loginId === ended.loginId) this.#registrations.delete(token)
    })
  }

  /** A phone belongs to whoever has signed in there last. */
  register(token: string, holder: Holder) {
    this.#registrations.set(token, holder)
  }

  of(memberId: string): string[] {
    return [...this.#registrations].filter(([, each]) => each.memberId === memberId).map(([token]) => token)
  }

  sent(memberId?: string): Pushed[] {
    return this.#sent.filter(each => memberId === undefined || each.memberId === memberId)
  }

  forgetSent(memberId?: string) {
    this.#sent = memberId === undefined ? [] : this.#sent.filter(each => each.memberId !== memberId)
  }

  push(memberId: string, data: PushData) {
    for (const token of this.of(memberId)) this.#pushTo(token, memberId, data)
  }

  /**
   * Takes a notification back from the phones that were sent it. iPhones must show something for each push, so they
   * hear only of what leaves a notice in its place.
   */
  takeBack(
    memberId: string,
    data: PushData,
    wasAnnounced: (sent: PushData) => boolean,
    { leavesNotice = false } = {},
  ) {
    for (const token of this.of(memberId))
      if (
        (leavesNotice || !isApple(token)) &&
        this.#sent.some(each => each.token === token && wasAnnounced(each.data))
      )
        this.#pushTo(token, memberId, data)
  }

  #pushTo(token: string, memberId: string, given: PushData) {
    const data = shortened(given)
    this.#sent.push({ memberId, token, data, at: Date.now() })
    if (this.#sent.length > kept) this.#sent.shift()
    if (token.startsWith('local:')) return this.world.realtime.emit(memberId, 'push:local', { token, data })
    void this.carry?.(token, data).then(isThere => {
      if (!isThere) this.#registrations.delete(token)
    })
  }
}

const sizeOf = (data: PushData) => Buffer.byteLength(JSON.stringify(data))

/** Push servers take little; of all that a push brings, the text can be shorter. */
export function shortened(data: PushData): PushData {
  const key = 'text' in data ? 'text' : 'title'
  const letters = [...(data[key] ?? '')]
  let fitting = data
  while (sizeOf(fitting) >= longest && letters.length > 0) {
    letters.splice(-Math.ceil(letters.length / 10))
    fitting = { ...data, [key]: `${letters.join('')}…` }
  }
  return fitting
}
