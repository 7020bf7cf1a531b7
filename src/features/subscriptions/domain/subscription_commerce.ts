/*
 * Reads from the configuration whether subscriptions are sold and on what terms. An empty plan
 * list, a repeated term or a validity that is not positive rejects the whole part. Receipts use
 * the same plan reader, so an ordered plan obeys the same limits.
 */
import { configPart, integers, requireText } from '@/core/config/config_part'
import { FormatError, type Json } from '@/core/json'

/** A term of Tavo+ and its price in kopecks. */
export interface SubscriptionPlan {
  readonly months: 1 | 12
  readonly priceMinor: number
  readonly currency: 'RUB'
}

export const subscriptionCommerceProvider = configPart('subscriptions', json => {
  requireText(json, 'checkoutProtocol', 'checkout-v1')
  requireText(json, 'entitlementProtocol', 'remaining-v1')
  requireText(json, 'notificationProtocol', 'inbox-v3')
  const mode = requireText(json, 'mode', 'test', 'disabled')
  const plans = json.list('plans', readSubscriptionPlan)
  const { checkoutValidityMs } = integers(json, 'checkoutValidityMs')
  // Two plans of 12 months would leave one term for two plans, and the sizes would differ.
  const terms = new Set(plans.map(plan => plan.months))
  if (plans.length === 0 || terms.size !== plans.length || checkoutValidityMs <= 0)
    throw new FormatError('Unsupported subscription commerce contract')
  return { mode, plans, checkoutValidityMs }
})

export function readSubscriptionPlan(json: Json): SubscriptionPlan {
  const { months, priceMinor } = integers(json, 'months', 'priceMinor')
  // The comparison also narrows `months` from a number to 1 or 12.
  if ((months !== 1 && months !== 12) || priceMinor <= 0) throw new FormatError('Invalid subscription plan')
  return { months, priceMinor, currency: requireText(json, 'currency', 'RUB') }
}
