import { FormatError, type Json, present } from '@/core/json'

/** Whether a member has Tavo+, as the service counts. */
export interface SubscriptionEntitlement {
  readonly isActive: boolean
  /** In milliseconds: the phone's clock may be wrong. */
  readonly remaining: number
  readonly expiresAt?: Date
}

export function readSubscriptionEntitlement(json: Json): SubscriptionEntitlement {
  const isActive = json.boolean('active')
  const expiresAt = json.optional.time('expiresAt')
  const remaining = json.integer('remainingMs')
  const isSound =
    json.keys.includes('expiresAt') &&
    remaining >= 0 &&
    isActive === remaining > 0 &&
    isActive === (expiresAt !== undefined)
  if (!isSound) throw new FormatError('Invalid subscription entitlement')
  return present({ isActive, remaining, expiresAt })
}
