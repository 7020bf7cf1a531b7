import type { Json } from '../json'
import type { AppLocalizations } from '../l10n/localizations'
import type { SystemNotifications } from './system_notifications'

interface Background {
  readonly notifications: SystemNotifications
  readonly l10n: AppLocalizations
}

/** What one kind of push means. A push brings texts by name; "kind" and "recipientId" are always among them. */
export interface PushHandler {
  readonly kind: string
  /** While the app is not in front: shows notifications, or removes them. */
  showInBackground(push: Json, background: Background): Promise<void>
  /** What a tap on its notification opens. What only removes notifications has none. */
  locationFor?(payload: Json): string
}

/** Numbers come as texts, too. */
export const wholeNumber = (push: Json, key: string) =>
  push.value(key, 'whole number', value => (/^-?\d+$/.test(`${value}`) ? Number(value) : undefined))
