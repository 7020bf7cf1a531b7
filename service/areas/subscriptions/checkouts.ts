/*
 * Keeps orders for subscriptions from opening to payment or cancellation. An order is opened under
 * an id that the caller supplies, and pay then extends the recipient's subscription through
 * Subscriptions and puts an entry in their inbox. Opening, paying and cancelling can each be
 * repeated without a second effect, and each answers with a receipt worked out at that moment.
 */
import { Refusal } from '../../kit/refusal'
import type { World } from '../../world'
import { Inbox } from '../notifications/inbox'
import type { Member } from '../people/members'
import { Subscriptions } from './subscriptions'

/**
 * The terms are fixed when the order is opened, the price included, so a later change of plans
 * does not touch it. Only the three times below are filled in afterwards.
 */
interface Checkout {
  readonly id: string
  readonly payerId: string
  readonly recipientId: string
  readonly months: 1 | 12
  readonly priceMinor: number
  readonly validUntil: number
  paidAt?: number
  cancelledAt?: number
  /** When the time that was bought ends. */
  expiresAt?: number
}

/** Orders of Tavo+. Each is paid once at most, however often somebody says so. */
export class Checkouts {
  readonly #all = new Map<string, Checkout>()

  constructor(private readonly world: World) {}

  /** An order that is opened again must ask for the same as before. */
  open(payerId: string, id: string, { recipientId, months }: Pick<Checkout, 'recipientId' | 'months'>) {
    const known = this.#all.get(id)
    if (known) {
      // The payer is compared too, so nobody can take over another member's order by using its id.
      if (known.payerId !== payerId || known.recipientId !== recipientId || known.months !== months)
        throw new Refusal(409, 'subscription_request_changed')
      // A known order is answered before #commerce is asked, whatever its state, so it can still
      // be read when billing is off.
      return this.#receipt(known)
    }
    const { plans, checkoutValidityMs } = this.#commerce()
    this.#recipient(payerId, recipientId)
    // Relies on the rules listing a plan for each number of months that the type allows.
    const { priceMinor } = plans.find(each => each.months === months)!
    const checkout = {
      id,
      payerId,
      recipientId,
      months,
      priceMinor,
      validUntil: Date.now() + checkoutValidityMs,
    }
    this.#all.set(id, checkout)
    return this.#receipt(checkout)
  }

  receiptOf(payerId: string, id: string) {
    return this.#receipt(this.#own(payerId, id))
  }

  pay(payerId: string, id: string) {
    const checkout = this.#own(payerId, id)
    // Comes before the other tests: paying again after validUntil must return the paid receipt,
    // not a refusal as expired.
    if (checkout.paidAt) return this.#receipt(checkout)
    if (checkout.cancelledAt) throw new Refusal(409, 'subscription_checkout_closed')
    if (checkout.validUntil <= Date.now()) throw new Refusal(409, 'subscription_checkout_expired')
    this.#commerce()
    // Looked up anew, since the recipient may have left or a block may have come up after the
    // order was opened.
    const recipient = this.#recipient(payerId, checkout.recipientId)
    const subscriptions = this.world.part(Subscriptions)
    subscriptions.extend(recipient, checkout.months)
    checkout.paidAt = Date.now()
    // Read after extend, which moves the end. The order keeps this date even if the subscription
    // is prolonged later.
    checkout.expiresAt = subscriptions.endOf(recipient)!
    this.#announce(checkout)
    return this.#receipt(checkout)
  }

  cancel(payerId: string, id: string) {
    const checkout = this.#own(payerId, id)
    // A paid order stays paid. Cancelling twice keeps the first time.
    if (!checkout.paidAt) checkout.cancelledAt ??= Date.now()
    return this.#receipt(checkout)
  }

  /**
   * Needs expiresAt, so pay calls it only after setting that. Somebody who pays for themselves
   * gets an entry without an actor; a gift names the payer.
   */
  #announce({ payerId, recipientId, months, expiresAt }: Checkout) {
    const inbox = this.world.part(Inbox)
    const gift = payerId !== recipientId
    const entry = inbox.add(recipientId, {
      type: 'SUBSCRIPTION',
      actorIds: gift ? [payerId] : [],
      subscription: { months, expiresAt: new Date(expiresAt!).toISOString(), gift },
    })
    inbox.tellOf(recipientId, entry)
  }

  #commerce() {
    const { mode, ...commerce } = this.world.config.rules.subscriptions
    // Orders are opened and paid only in test mode. pay calls this for the refusal alone and
    // ignores the result.
    if (mode !== 'test') throw new Refusal(409, 'subscription_billing_disabled')
    return commerce
  }

  #recipient(payerId: string, id: string): Member {
    const member = this.world.members.find(id)
    // A missing member and a block give the same refusal, so the payer cannot tell them apart.
    if (!member || this.world.relations.isBlocked(payerId, id))
      throw new Refusal(409, 'subscription_recipient_unavailable')
    return member
  }

  #own(payerId: string, id: string): Checkout {
    const checkout = this.#all.get(id)
    // An unknown id yields undefined here, which differs from any payer, so it gets the same 404
    // as somebody else's order.
    if (checkout?.payerId !== payerId) throw new Refusal(404, 'not_found')
    return checkout
  }

  #receipt(checkout: Checkout) {
    const { id, payerId, recipientId, months, priceMinor, validUntil, paidAt, cancelledAt, expiresAt } =
      checkout
    const time = (at?: number) => (at === undefined ? null : new Date(at).toISOString())
    // Matters only for an order neither paid nor cancelled: paid wins over cancelled, and both win
    // over the clock.
    const open = validUntil > Date.now() ? 'pending' : 'expired'
    return {
      id,
      payerId,
      recipientId: this.world.members.find(recipientId) ? recipientId : null,
      status: paidAt ? 'paid' : cancelledAt ? 'cancelled' : open,
      months,
      priceMinor,
      currency: 'RUB',
      provider: 'test',
      validUntil: time(validUntil),
      paidAt: time(paidAt),
      cancelledAt: time(cancelledAt),
      expiresAt: time(expiresAt),
    }
  }
}
