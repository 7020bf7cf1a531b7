import { reporter } from '@/core/errors/reporter'
import { Json } from '@/core/json'
import { deviceStoreProvider, type LocalStore } from '@/core/storage/local_store'
import { provider } from '@/platform/container/container'
import { Turns } from '@/platform/time/turns'
import { type PushDevice, pushDeviceProvider } from '@/platform/worker/push_subscription'

const storeKey = 'push.local-token'

/** What the service reaches this phone by: a subscription, or else a name of our own that open windows listen for. */
export class PushToken {
  readonly #turns = new Turns()
  #isRefused = false

  constructor(
    private readonly device: Pick<PushDevice, 'permission' | 'isReady' | 'subscribe' | 'unsubscribe'>,
    private readonly store: LocalStore,
  ) {}

  /** The token; undefined as long as the phone may show nothing, or its service worker can't hear pushes yet. */
  current(key: () => Promise<string | undefined>): Promise<string | undefined> {
    return this.#turns.take(storeKey, async () => {
      if (this.device.permission !== 'granted' || !(await this.device.isReady())) return undefined
      const known = await key()
      return (known && (await this.#subscription(known))) ?? (await this.#local())
    })
  }

  forget(): Promise<void> {
    return this.#turns.take(storeKey, async () => {
      await this.store.remove(storeKey)
      await this.device.unsubscribe()
    })
  }

  /** Whether the token is the one for which the open windows of this phone listen. */
  async isOurs(token: string): Promise<boolean> {
    return (await this.#kept()) === token
  }

  async #subscription(key: string): Promise<string | undefined> {
    try {
      const subscription = await this.device.subscribe(key)
      this.#isRefused = false
      return subscription
    } catch (error) {
      // Once: some phones never get one, and ask again with each new line.
      if (!this.#isRefused) reporter.reportError(error, 'no push subscription: this phone stays silent')
      this.#isRefused = true
      return undefined
    }
  }

  async #kept(): Promise<string | undefined> {
    const kept = await this.store.read(storeKey)
    return kept && Json.of(kept, storeKey).text('token')
  }

  async #local(): Promise<string> {
    const kept = await this.#kept()
    if (kept !== undefined) return kept
    const token = `local:${crypto.randomUUID()}`
    await this.store.write(storeKey, { token })
    return token
  }
}

export const pushTokenProvider = provider(
  'pushToken',
  ref => new PushToken(ref.read(pushDeviceProvider), ref.read(deviceStoreProvider)),
  { keepAlive: true },
)
