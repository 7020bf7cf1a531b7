/*
 * Drives `SubscriptionPurchase` against a service and a phone store held in memory. `Orders` keeps
 * the service's rules and loses requests or answers as `fate` decides. `phone` outlives a
 * purchase, so a new purchase over the same store stands for a restarted app. `press` takes the
 * next step the form would offer, and the tests compare the receipt shown with what was granted.
 */
import fc from 'fast-check'
import { expect, test } from 'vitest'
import { collectReports } from '@/core/auth/testing'
import type { JsonObject } from '@/core/json'
import { ApiException } from '@/core/network/api_exception'
import { FileError } from '@/platform/files/database'
import type { SubscriptionCheckout } from '../domain/subscription_checkout'
import { SubscriptionPurchase } from './subscription_purchase'

const key = { months: 12, recipientId: 'me' }
const day = 24 * 60 * 60 * 1000

/** What becomes of a request: its answer comes, or is lost on the way there or back. */
type Fate = 'answered' | 'lost before' | 'lost after'

/** Orders as the service keeps them. */
class Orders {
  readonly all = new Map<string, SubscriptionCheckout>()
  /**
   * Counts orders turning paid, not calls to pay: a repeated payment must leave it as it was.
   */
  granted = 0
  fate: () => Fate = () => 'answered'

  /**
   * The two losses look alike to the caller, but after 'lost before' the order is untouched, while
   * after 'lost after' it has already changed.
   */
  async #answer(act: () => SubscriptionCheckout) {
    const fate = this.fate()
    if (fate === 'lost before') throw new ApiException({})
    const receipt = act()
    if (fate === 'lost after') throw new ApiException({})
    return receipt
  }

  #known(id: string) {
    const order = this.all.get(id)
    if (!order) throw new ApiException({ statusCode: 404 })
    return order
  }

  #put(order: SubscriptionCheckout) {
    this.all.set(order.id, order)
    return order
  }

  /**
   * A known id returns its order as it stands, so opening again does not revive an expired one.
   */
  openCheckout = (id: string) =>
    this.#answer(
      () =>
        this.all.get(id) ??
        this.#put({
          id,
          payerId: 'me',
          recipientId: 'me',
          status: 'pending',
          plan: { months: 12, priceMinor: 100, currency: 'RUB' },
          validUntil: new Date(Date.now() + day),
        }),
    )

  checkout = (id: string) => this.#answer(() => this.#known(id))

  testPayment = (id: string) =>
    this.#answer(() => {
      const order = this.#known(id)
      // Answers a repeat whose first answer was lost, without granting again.
      if (order.status === 'paid') return order
      if (order.status !== 'pending')
        throw new ApiException({
          statusCode: 409,
          code: order.status === 'expired' ? 'subscription_checkout_expired' : 'subscription_checkout_closed',
        })
      this.granted++
      return this.#put({
        ...order,
        status: 'paid',
        paidAt: new Date(),
        expiresAt: new Date(Date.now() + day),
      })
    })

  cancelCheckout = (id: string) =>
    this.#answer(() => {
      const order = this.#known(id)
      // A payment that came first wins over the cancelling, and the purchase then keeps the paid
      // receipt.
      if (order.status === 'paid') return order
      return this.#put({ ...order, status: 'cancelled', cancelledAt: new Date() })
    })

  expireAll() {
    // Setting an existing key during the iteration adds no entry, so the loop still ends.
    for (const order of this.all.values())
      if (order.status === 'pending') this.#put({ ...order, status: 'expired' })
  }
}

function phone() {
  const records = new Map<string, JsonObject>()
  const store = {
    records,
    isFull: false,
    read: async (name: string) => records.get(name),
    async write(name: string, value: JsonObject) {
      // Thrown before anything is set, so an earlier record survives a full phone.
      if (store.isFull) throw new FileError('full', name)
      // The round trip leaves plain JSON, detached from the object that was passed in.
      records.set(name, JSON.parse(JSON.stringify(value)))
    },
    remove: async (name: string) => void records.delete(name),
  }
  return store
}

const start = (orders: Orders, store: ReturnType<typeof phone>, canBuy = true) =>
  new SubscriptionPurchase(key, { payerId: 'me', repository: orders, store, canBuy, paid: () => {} })

const settled = async (purchase: SubscriptionPurchase) => {
  // Each turn lets waiting promises proceed before the state is looked at again.
  while (purchase.state.busy) await new Promise(resolve => setImmediate(resolve))
}

/** What the form offers next. */
async function press(purchase: SubscriptionPurchase) {
  await settled(purchase)
  const { receipt } = purchase.state
  // A finished order takes a press of its own to clear; only the next press begins another.
  if (receipt && receipt.status !== 'pending') return purchase.close()
  const order = await purchase.checkout()
  if (order?.status === 'pending') await purchase.pay(order.id)
}

test('whatever is lost, and whenever the app is closed, each order is paid once, and none hangs', async () => {
  // Listed twice, so that half of the requests are answered on average.
  const fate = fc.constantFrom<Fate>('answered', 'answered', 'lost before', 'lost after')
  const step = fc.constantFrom(
    'press',
    'press',
    'press',
    'close the app in the middle',
    'restart',
    'time passes',
    'the phone is full',
    'there is room',
  )
  collectReports()
  await fc.assert(
    fc.asyncProperty(fc.array(step, { maxLength: 25 }), fc.infiniteStream(fate), async (steps, fates) => {
      const orders = new Orders()
      const store = phone()
      orders.fate = () => fates.next().value
      let purchase = start(orders, store)
      let confirmed = 0
      const count = () => {
        confirmed = [...orders.all.values()].filter(({ status }) => status === 'paid').length
      }
      for (const each of steps) {
        if (each === 'press') await press(purchase).catch(() => {})
        // Not awaited: the old purchase goes on with its requests while a new one starts from the
        // same store.
        if (each === 'close the app in the middle') void press(purchase).catch(() => {})
        if (each === 'time passes') orders.expireAll()
        if (each === 'the phone is full') store.isFull = true
        if (each === 'there is room') store.isFull = false
        // Each step other than a press also restarts the app, whatever else it does.
        if (each !== 'press') purchase = start(orders, store)
      }
      orders.fate = () => 'answered'
      store.isFull = false
      // An order that expired unseen needs three presses: one learns of it, one closes it, one
      // opens and pays the next.
      for (let i = 0; i < 4 && purchase.state.receipt?.status !== 'paid'; i++) await press(purchase)
      count()
      expect(purchase.state.receipt?.status).toBe('paid')
      // An order paid twice would make the grants exceed the number of paid orders.
      expect(orders.granted).toBe(confirmed)
    }),
    { numRuns: 300 },
  )
})

test('a kept receipt that cannot be read costs nothing: the service is asked how the order stands', async () => {
  const reports = collectReports()
  const orders = new Orders()
  const store = phone()
  await press(start(orders, store))
  const [[name, kept]] = [...store.records] as [[string, JsonObject]]
  // The order's id stays readable, and that is enough to ask the service.
  store.records.set(name, { ...kept, receipt: { id: 7 } })
  const purchase = start(orders, store)
  await press(purchase)
  // Restoring fetched the paid receipt, so this press only cleared it: no receipt is left, and the
  // grants stay at 1.
  expect([purchase.state.receipt, orders.granted]).toEqual([undefined, 1])
  expect(reports).toHaveLength(1)
  await press(purchase)
  expect(orders.granted).toBe(2)
})

test('an order that the service has forgotten makes room for a new one', async () => {
  const orders = new Orders()
  const purchase = start(orders, phone())
  await purchase.checkout()
  orders.expireAll()
  await purchase.checkout()
  orders.all.clear()
  // The receipt is expired, so this press closes it; the service answers 404, which counts as
  // closed. The next press buys anew.
  await press(purchase)
  await press(purchase)
  expect([purchase.state.receipt?.status, orders.granted]).toEqual(['paid', 1])
})

test('where nothing is sold, an earlier order can still be looked at', async () => {
  const orders = new Orders()
  const store = phone()
  const closed = start(orders, store, false)
  await expect(closed.checkout()).rejects.toMatchObject({ code: 'subscription_billing_disabled' })
  // The refusal comes before an order id is made up and stored.
  expect(store.records.size).toBe(0)
  const order = await start(orders, store).checkout()
  const later = start(orders, store, false)
  // A known order is read, not opened, when nothing is sold.
  expect((await later.checkout())?.id).toBe(order!.id)
  await expect(later.pay(order!.id)).rejects.toMatchObject({ code: 'subscription_billing_disabled' })
  // The id is compared before anything else, hence the different code.
  await expect(later.pay('another')).rejects.toMatchObject({ code: 'subscription_request_changed' })
  expect(orders.granted).toBe(0)
})
