/*
 * Sends subscription requests to the API and hands each answer to a domain reader, keeping no
 * state of its own. The caller supplies an order's id when opening it, and the same id then names
 * the order when it is read, paid or cancelled.
 */
import type { ApiClient } from '@/core/network/api_client'
import { path } from '@/core/network/api_path'
import { apiClientProvider } from '@/core/providers'
import { provider } from '@/platform/container/container'
import { readSubscriptionCheckout } from '../domain/subscription_checkout'
import { readSubscriptionEntitlement } from '../domain/subscription_entitlement'

export class SubscriptionsRepository {
  constructor(private readonly api: ApiClient) {}

  entitlement() {
    return this.api.getObject(path`/subscriptions/me`, readSubscriptionEntitlement)
  }

  /**
   * The id is part of the address, so a repeated call after a lost answer names the same order,
   * not a second one.
   */
  openCheckout(id: string, body: { readonly recipientId: string; readonly months: number }) {
    return this.api.send('PUT', path`/subscriptions/checkouts/${id}`, {
      body,
      read: readSubscriptionCheckout,
    })
  }

  checkout(id: string) {
    return this.api.getObject(path`/subscriptions/checkouts/${id}`, readSubscriptionCheckout)
  }

  /** Pays an order. However often this is sent, the order is paid once. */
  testPayment(id: string) {
    return this.api.send('POST', path`/subscriptions/checkouts/${id}/test-payment`, {
      idempotencyKey: `subscription-payment-${id}`,
      read: readSubscriptionCheckout,
    })
  }

  cancelCheckout(id: string) {
    // The key depends on the order alone, so a repeat carries the same one, and its prefix keeps
    // it apart from the payment's.
    return this.api.send('POST', path`/subscriptions/checkouts/${id}/cancel`, {
      idempotencyKey: `subscription-cancel-${id}`,
      read: readSubscriptionCheckout,
    })
  }
}

export const subscriptionsRepositoryProvider = provider(
  'subscriptionsRepository',
  ref => new SubscriptionsRepository(ref.watch(apiClientProvider)),
)
