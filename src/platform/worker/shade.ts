import { provider } from '../container/container'

/** A notification of the phone. */
export interface ShadeNote {
  /** Another note with the same tag takes its place. */
  readonly tag: string
  readonly title: string
  readonly body: string
  /** What the app keeps with it, in whatever can be cloned. */
  readonly data: unknown
  /** The phone makes no sound for it, however it is set. */
  readonly isSilent?: boolean
  /** The phone sounds and shakes for it, also when it takes the place of another one. */
  readonly isUrgent?: boolean
  /** What can be answered right there: words by name. Not every browser shows them. */
  readonly buttons?: Readonly<Record<string, string>>
}

export interface ShownNote extends Pick<ShadeNote, 'tag' | 'data'> {
  close(): void
}

export interface Shade {
  /** Whether an urgent note makes itself felt again in its own place. */
  readonly repeats: boolean
  show(note: ShadeNote): Promise<void>
  /** The notes that the phone shows. Some browsers never tell: then there are none. */
  shown(): Promise<readonly ShownNote[]>
}

/** Both the page and the service worker reach it, by the same registration. */
class BrowserShade implements Shade {
  get repeats() {
    return 'Notification' in globalThis && 'renotify' in Notification.prototype
  }

  async show({ tag, title, body, data, isSilent = false, isUrgent = false, buttons }: ShadeNote) {
    const registration = await registered()
    // Not all of these are in every browser, nor in the types.
    const options: NotificationOptions & Partial<Record<'renotify' | 'vibrate' | 'actions', unknown>> = {
      tag,
      body,
      data,
      icon: '/icons/icon-192.png',
      badge: '/icons/badge-96.png',
      silent: isSilent,
      renotify: isUrgent,
      ...(isUrgent && { vibrate: [180, 90, 180] }),
      ...(buttons && {
        actions: Object.entries(buttons).map(([action, title]) => ({ action, title })),
        // A note with buttons stays until somebody has answered.
        requireInteraction: true,
      }),
    }
    await registration?.showNotification(title, options)
  }

  async shown() {
    return (await (await registered())?.getNotifications?.()) ?? []
  }
}

/** Undefined without a service worker, as in a private window. */
async function registered(): Promise<ServiceWorkerRegistration | undefined> {
  const own = (globalThis as { registration?: ServiceWorkerRegistration }).registration
  return own ?? (await globalThis.navigator?.serviceWorker?.getRegistration().catch(() => undefined))
}

export const shadeProvider = provider<Shade>('shade', () => new BrowserShade(), { keepAlive: true })
