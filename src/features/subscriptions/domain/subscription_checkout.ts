import { FormatError, type Json, type JsonObject, present } from '@/core/json'
import { readSubscriptionPlan, type SubscriptionPlan } from './subscription_commerce'

const statuses = { pending: 'pending', expired: 'expired', paid: 'paid', cancelled: 'cancelled' } as const

/** An order of Tavo+, as the service reports it. */
export interface SubscriptionCheckout {
  readonly id: string
  readonly payerId: string
  /** Absent when the recipient's account is gone. */
  readonly recipientId?: string
  readonly status: keyof typeof statuses
  readonly plan: SubscriptionPlan
  /** Until when the order can be paid. */
  readonly validUntil: Date
  readonly paidAt?: Date
  readonly cancelledAt?: Date
  /** When the time that was bought ends. */
  readonly expiresAt?: Date
}

export function readSubscriptionCheckout(json: Json): SubscriptionCheckout {
  const status = json.enum('status', statuses)
  const paidAt = json.optional.time('paidAt')
  const cancelledAt = json.optional.time('cancelledAt')
  const expiresAt = json.optional.time('expiresAt')
  const isSound =
    ['recipientId', 'paidAt', 'cancelledAt', 'expiresAt'].every(key => json.keys.includes(key)) &&
    json.text('provider') === 'test' &&
    (paidAt !== undefined) === (expiresAt !== undefined) &&
    (status === 'paid') === (paidAt !== undefined) &&
    (status === 'cancelled') === (cancelledAt !== undefined)
  if (!isSound) throw new FormatError('Invalid subscription payment receipt')
  return present({
    id: json.text('id'),
    payerId: json.text('payerId'),
    recipientId: json.optional.text('recipientId'),
    status,
    plan: readSubscriptionPlan(json),
    validUntil: json.time('validUntil'),
    paidAt,
    cancelledAt,
    expiresAt,
  })
}

/** The form that `readSubscriptionCheckout` reads, for what is kept on the phone. */
export function writeSubscriptionCheckout(checkout: SubscriptionCheckout): JsonObject {
  const { plan, recipientId = null, paidAt, cancelledAt, expiresAt, validUntil, ...rest } = checkout
  const time = (at?: Date) => at?.toISOString() ?? null
  return {
    ...rest,
    ...plan,
    recipientId,
    provider: 'test',
    validUntil: time(validUntil),
    paidAt: time(paidAt),
    cancelledAt: time(cancelledAt),
    expiresAt: time(expiresAt),
  }
}
