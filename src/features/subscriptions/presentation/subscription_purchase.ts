import { meProvider } from '@/core/auth/me'
import { sessionUserIdProvider } from '@/core/auth/session'
import { reporter } from '@/core/errors/reporter'
import { FormatError, Json, present } from '@/core/json'
import { ApiException, unlessMissing } from '@/core/network/api_exception'
import { localStoreProvider } from '@/core/storage/account_stores'
import type { LocalStore } from '@/core/storage/local_store'
import { timeOrderedId } from '@/core/time_ordered_id'
import { profileChangesProvider } from '@/features/people/data/profile_changes'
import { Controller, controllerFamily } from '@/platform/container/container'
import {
  type SubscriptionsRepository,
  subscriptionsRepositoryProvider,
} from '../data/subscriptions_repository'
import {
  readSubscriptionCheckout,
  type SubscriptionCheckout,
  writeSubscriptionCheckout,
} from '../domain/subscription_checkout'
import { subscriptionCommerceProvider } from '../domain/subscription_commerce'
import { entitlementProvider } from './tavo_plus'

/** What is bought, and for whom: the member themselves, or somebody else. */
export interface PurchaseKey {
  readonly months: number
  readonly recipientId: string
}

export interface Purchase {
  /** The phone is still being asked for an order that was begun earlier. */
  readonly busy: boolean
  /** Made up here before the service first hears of the order, so that it is one order however often it is sent. */
  readonly orderId?: string
  /** What the service last said of the order. */
  readonly receipt?: SubscriptionCheckout
  /** The phone could not tell of an earlier order. */
  readonly error?: unknown
}

interface Needs {
  readonly payerId: string
  readonly repository: Pick<
    SubscriptionsRepository,
    'openCheckout' | 'checkout' | 'testPayment' | 'cancelCheckout'
  >
  readonly store: Pick<LocalStore, 'read' | 'write' | 'remove'>
  readonly canBuy: boolean
  /** Called when the order is paid, with the end of the time. Nobody waits for what follows from it. */
  readonly paid: (until: Date) => void
}

const refusal = (code: string) => new ApiException({ statusCode: 409, code })

/** Refusals after which the order's own receipt tells more. */
const endings = [
  'subscription_checkout_expired',
  'subscription_checkout_closed',
  'subscription_billing_disabled',
]

/**
 * One purchase of Tavo+. It is stored on the phone before the service hears of it: whatever becomes of the connection
 * or the app, the same order goes on, and is paid once.
 */
export class SubscriptionPurchase extends Controller<Purchase> {
  readonly #key: PurchaseKey
  readonly #needs: Needs
  readonly #storeKey: string
  #running: Promise<SubscriptionCheckout | undefined> | undefined

  constructor(key: PurchaseKey, needs: Needs) {
    super({ busy: true })
    this.#key = key
    this.#needs = needs
    this.#storeKey = `durable:subscription-checkout:${key.recipientId}:${key.months}`
    this.#running = this.#alone(() => this.#restore().then(() => undefined))
    this.#running.catch(() => {})
  }

  /** Opens the order, or asks how it stands. Several calls at once are one. */
  checkout(): Promise<SubscriptionCheckout | undefined> {
    return this.state.busy
      ? this.#afterOthers(() => this.#submit())
      : (this.#running ?? this.#alone(() => this.#submit()))
  }

  /** Pays the order that the member has looked at, and no other. */
  pay(reviewedId: string): Promise<SubscriptionCheckout | undefined> {
    return this.#afterOthers(() => this.#submit(reviewedId))
  }

  /** Ends the order, and forgets it. One that is paid is only forgotten: the next purchase begins anew. */
  async close(): Promise<void> {
    if (!this.#running) await this.#alone(() => this.#close())
  }

  async #afterOthers(run: () => Promise<SubscriptionCheckout | undefined>) {
    while (this.#running) await this.#running.catch(() => {})
    return this.isCurrent ? this.#alone(run) : undefined
  }

  #alone(run: () => Promise<SubscriptionCheckout | undefined>) {
    const running = run().finally(() => {
      if (this.#running === running) this.#running = undefined
    })
    this.#running = running
    return running
  }

  async #restore() {
    try {
      const kept = await this.#needs.store.read(this.#storeKey)
      const orderId = typeof kept?.id === 'string' && kept.id ? kept.id : undefined
      if (orderId === undefined || kept!.receipt === null)
        return this.#show(present({ busy: false, orderId }))
      this.#show({ busy: true, orderId })
      const receipt = this.#readKept(kept!.receipt)
      if (receipt) return this.#show({ busy: false, orderId, receipt })
      // The receipt on the phone is unreadable, but by the order's id the service can say how it stands.
      const ask = async () => this.#accept(await this.#needs.repository.checkout(orderId))
      await ask().catch(() => this.#show({ busy: false, orderId }))
    } catch (error) {
      this.#show({ busy: false, error })
    }
  }

  #readKept(value: unknown): SubscriptionCheckout | undefined {
    try {
      const receipt = readSubscriptionCheckout(Json.of(value))
      this.#check(receipt)
      return receipt
    } catch (error) {
      reporter.reportError(error, 'kept subscription receipt not read')
      return undefined
    }
  }

  async #submit(reviewedId?: string): Promise<SubscriptionCheckout | undefined> {
    const { repository, canBuy } = this.#needs
    if (this.state.error !== undefined) await this.#restore()
    if (this.state.error !== undefined) throw this.state.error
    const { orderId: known } = this.state
    if (reviewedId !== undefined && known !== reviewedId) throw refusal('subscription_request_changed')
    if (!canBuy && known === undefined) throw refusal('subscription_billing_disabled')

    const orderId = known ?? timeOrderedId()
    if (known === undefined) {
      await this.#keep(orderId, undefined)
      if (!this.isCurrent) return undefined
      this.#show({ busy: false, orderId })
    }

    if (!canBuy) {
      const now = await this.#accept(await repository.checkout(orderId))
      if (reviewedId !== undefined && now?.status !== 'paid') throw refusal('subscription_billing_disabled')
      return now
    }
    if (reviewedId === undefined) return this.#accept(await repository.openCheckout(orderId, this.#key))
    try {
      return await this.#accept(await repository.testPayment(orderId))
    } catch (error) {
      if (!(error instanceof ApiException && endings.includes(error.code ?? ''))) throw error
      const now = await this.#accept(await repository.checkout(orderId))
      if (now?.status === 'paid') return now
      throw error
    }
  }

  async #close(): Promise<undefined> {
    if (this.state.error !== undefined) await this.#restore()
    if (this.state.error !== undefined) throw this.state.error
    const { orderId, receipt } = this.state
    if (orderId !== undefined && receipt?.status !== 'paid') {
      const ended = await this.#needs.repository.cancelCheckout(orderId).catch(unlessMissing)
      const last = ended && (await this.#accept(ended))
      // The session has ended meanwhile, or the payment came first.
      if (ended && (!last || last.status === 'paid')) return
      if (last && last.status !== 'cancelled')
        throw new FormatError('Checkout closure has no terminal receipt')
    }
    await this.#needs.store.remove(this.#storeKey)
    this.#show({ busy: false })
  }

  /** Keeps and shows a receipt. Undefined when the session has ended meanwhile. */
  async #accept(receipt: SubscriptionCheckout): Promise<SubscriptionCheckout | undefined> {
    if (!this.isCurrent) return undefined
    this.#check(receipt)
    // A full phone is no failure here: it knows the order, and the service can say again what became of that.
    await this.#keep(receipt.id, receipt).catch(error =>
      reporter.reportError(error, 'subscription receipt not kept'),
    )
    if (!this.isCurrent) return undefined
    this.#show({ busy: false, orderId: receipt.id, receipt })
    if (receipt.expiresAt) this.#needs.paid(receipt.expiresAt)
    return receipt
  }

  #check({ id, payerId, recipientId, status, plan }: SubscriptionCheckout) {
    const isSettled = status === 'paid' || status === 'cancelled'
    const isOurs =
      id === this.state.orderId &&
      payerId === this.#needs.payerId &&
      (recipientId === this.#key.recipientId || (recipientId === undefined && isSettled)) &&
      plan.months === this.#key.months
    if (!isOurs) throw new FormatError('Subscription receipt belongs to another purchase')
  }

  #keep(id: string, receipt: SubscriptionCheckout | undefined) {
    const record = { id, receipt: receipt ? writeSubscriptionCheckout(receipt) : null }
    return this.#needs.store.write(this.#storeKey, record, { durable: true })
  }

  #show(next: Purchase) {
    if (this.isCurrent) this.state = next
  }
}

export const subscriptionPurchaseProvider = controllerFamily(
  'subscriptionPurchase',
  (ref, key: PurchaseKey) => {
    const payerId = ref.watch(sessionUserIdProvider) ?? ''
    const me = ref.watch(meProvider.controller)
    const changes = ref.watch(profileChangesProvider)
    return new SubscriptionPurchase(key, {
      payerId,
      repository: ref.watch(subscriptionsRepositoryProvider),
      store: ref.watch(localStoreProvider),
      canBuy: ref.watch(subscriptionCommerceProvider).mode === 'test',
      paid(until) {
        if (key.recipientId === payerId) {
          ref.read(entitlementProvider.controller).paidUntil(until)
          void me.refreshQuietly()
        }
        changes.tell(key.recipientId)
      },
    })
  },
)
