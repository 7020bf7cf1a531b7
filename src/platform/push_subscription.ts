import { provider } from './container/container'
import { wait } from './timers'

/**
 * Whether this phone may show notifications. Install: it may once the app is on the home screen, as on iPhones.
 * Never: the browser knows none.
 */
export type PushPermission = 'granted' | 'denied' | 'unasked' | 'install' | 'never'

export interface PushDevice {
  readonly permission: PushPermission
  /** Only right after a touch: browsers refuse, or ask in a corner that nobody looks at. */
  readonly mayAsk: boolean
  ask(): Promise<PushPermission>
  /** As text, for the service to reach this phone by the key's owner. Undefined where the browser's maker is out of reach. */
  subscribe(key: string): Promise<string | undefined>
  unsubscribe(): Promise<void>
}

/** Push servers may never answer, and a phone may never get its worker. */
const patience = 10_000

const soon = <T>(work: Promise<T>): Promise<T | undefined> =>
  Promise.race([work, wait(patience).then(() => undefined)])

class BrowserPushDevice implements PushDevice {
  get permission(): PushPermission {
    const { navigator, Notification, PushManager } = globalThis
    if (Notification && PushManager && navigator.serviceWorker)
      return Notification.permission === 'default' ? 'unasked' : Notification.permission
    // Only iPhones say where a page stands.
    return (navigator as { standalone?: boolean } | undefined)?.standalone === false ? 'install' : 'never'
  }

  get mayAsk() {
    return this.permission === 'unasked' && navigator.userActivation?.isActive !== false
  }

  async ask() {
    await Notification.requestPermission()
    return this.permission
  }

  async subscribe(key: string) {
    const manager = (await soon(navigator.serviceWorker.ready))?.pushManager
    const known = await manager?.getSubscription()
    const wanted = bytesOf(key)
    if (known && isSame(known.options.applicationServerKey, wanted)) return JSON.stringify(known)
    if (known) await soon(known.unsubscribe())
    const options = { userVisibleOnly: true, applicationServerKey: wanted }
    const made = manager && (await soon(manager.subscribe(options).catch(() => undefined)))
    return made && JSON.stringify(made)
  }

  async unsubscribe() {
    const registration = await navigator.serviceWorker?.getRegistration()
    const known = await registration?.pushManager?.getSubscription()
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
