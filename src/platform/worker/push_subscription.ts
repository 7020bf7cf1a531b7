import { provider } from '../container/container'
import { wait } from '../time/timers'

/**
 * Whether this phone may show notifications. Install: it may once the app is on the home screen, as on iPhones.
 * Never: the browser knows none.
 */
export type PushPermission = 'granted' | 'denied' | 'unasked' | 'install' | 'never'

export interface PushDevice {
  readonly permission: PushPermission
  /** Settles right after a touch: otherwise browsers refuse to ask, or do it in a corner that nobody looks at. */
  touched(): Promise<unknown>
  ask(): Promise<PushPermission>
  /** Whether a service worker hears pushes. On a first visit that takes as long as the copy of the app. */
  isReady(): Promise<boolean>
  /** A subscription as text, by which the key's owner reaches this phone. Fails if the push server gives none. */
  subscribe(key: string): Promise<string>
  unsubscribe(): Promise<void>
  /** Called when the phone is ready after all, or has a subscription that nobody waited for any more. */
  whenLate(heard: () => void): void
}

/** Push servers may never answer. */
const patience = 10_000

const soon = <T>(work: Promise<T>): Promise<T | undefined> =>
  Promise.race([work, wait(patience).then(() => undefined)])

const registered = () => navigator.serviceWorker?.getRegistration().catch(() => undefined)

class BrowserPushDevice implements PushDevice {
  #tellOfLate = () => {}

  get permission(): PushPermission {
    const { navigator, Notification, PushManager } = globalThis
    if (Notification && PushManager && navigator.serviceWorker)
      return Notification.permission === 'default' ? 'unasked' : Notification.permission
    // Only iPhones say where a page stands.
    return (navigator as { standalone?: boolean } | undefined)?.standalone === false ? 'install' : 'never'
  }

  async touched() {
    if (navigator.userActivation?.isActive !== false) return
    await new Promise(touched => document.addEventListener('click', touched, { once: true, capture: true }))
  }

  async ask() {
    await Notification.requestPermission()
    return this.permission
  }

  async isReady() {
    return !!(await registered())?.active
  }

  whenLate(heard: () => void) {
    this.#tellOfLate = heard
    void navigator.serviceWorker?.ready.then(heard)
  }

  async subscribe(key: string) {
    const manager = (await registered())?.pushManager
    if (!manager) throw new Error('The service worker is gone')
    const known = await manager.getSubscription()
    const wanted = bytesOf(key)
    if (known && isSame(known.options.applicationServerKey, wanted)) return JSON.stringify(known)
    if (known) await soon(known.unsubscribe())
    const options = { userVisibleOnly: true, applicationServerKey: wanted }
    const making = manager.subscribe(options)
    const made = await soon(making)
    if (made) return JSON.stringify(made)
    making.then(
      () => this.#tellOfLate(),
      () => {},
    )
    throw new Error('The push server does not answer')
  }

  async unsubscribe() {
    const known = await (await registered())?.pushManager?.getSubscription()
    if (known) await soon(known.unsubscribe())
  }
}

const bytesOf = (base64url: string) =>
  Uint8Array.from(atob(base64url.replaceAll('-', '+').replaceAll('_', '/')), letter => letter.charCodeAt(0))

const isSame = (known: ArrayBuffer | null, wanted: Uint8Array) =>
  known !== null && new Uint8Array(known).join() === wanted.join()

export const pushDeviceProvider = provider<PushDevice>('pushDevice', () => new BrowserPushDevice(), {
  keepAlive: true,
})
