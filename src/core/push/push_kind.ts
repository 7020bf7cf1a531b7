import type { Json } from '../json'
import type { AppLocalizations } from '../l10n/localizations'
import type { PostPlainly } from '../network/plain_requests'
import type { ServiceClock } from '../network/service_clock'
import type { LocalStore } from '../storage/local_store'
import type { SystemNotifications } from './system_notifications'

/** What the phone remembers of the pushes of one account, as long as that is kept here. The page reads it as well. */
export type PushStore = Pick<LocalStore, 'read' | 'write'>

export interface Background {
  readonly notifications: SystemNotifications
  readonly l10n: AppLocalizations
  readonly store: PushStore
  readonly clock: Pick<ServiceClock, 'now'>
}

interface Closed {
  readonly post: PostPlainly
  readonly store: PushStore
}

/**
 * What a button of a notification does: it opens the app at a location, at once, for browsers allow that only right
 * after a tap. Or it sends a request, and the app stays closed. Nobody is signed in there: the push must have brought
 * what the request is allowed by.
 */
export type PressButton = (payload: Json, closed: Closed) => string | Promise<string | undefined>

/** What a banner over the open app tells. */
export interface Notice {
  readonly icon: 'message' | 'stream' | 'heart' | 'bell'
  words(l10n: AppLocalizations): { readonly title: string; readonly body: string }
  /** What a tap opens. Whoever is there already needs no banner. */
  readonly location: string
  /** Whether the member hears of it anyway, at the place where they are. */
  isToldAt?(place: Place): boolean
}

interface Place {
  readonly path: string
  /** The stream in which something was decided about the member last: a push doesn't say where. */
  readonly decidedIn: string | undefined
}

/**
 * What one kind of push means. A push brings texts by name; "kind" and "recipientId" are always among them.
 *
 * The service worker reads all of this at each start.
 */
export type PushKind = Behind & (InFront | { readonly inFront: 'app' | 'phone' })

interface Behind {
  readonly kind: string
  /** While the app is not in front: shows notifications, or removes them. */
  showInBackground(push: Json, background: Background): Promise<void>
  /** What a tap on its notification opens. What only removes notifications has none. */
  locationFor?(payload: Json): string
  /** What its buttons do, by the names that they were shown with. Some browsers show none: a tap must do as well. */
  readonly buttons?: Readonly<Record<string, PressButton>>
}

interface InFront {
  /**
   * Who tells of it in front of the app: a banner; a controller of the app, which `pushHearers` names; or the phone's
   * notifications, as in the background.
   */
  readonly inFront: 'banner'
  readNotice(push: Json): Notice
}

/** Numbers come as texts, too. */
export const wholeNumber = (push: Json, key: string) =>
  push.value(key, 'whole number', value => (/^-?\d+$/.test(`${value}`) ? Number(value) : undefined))
