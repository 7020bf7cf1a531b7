/*
 * Reads the inbox and the notification settings from the service, and gives back the answers kept
 * from earlier so that something can be shown before the network replies. Each kept answer has one
 * key, used both for writing and for reading. The kept form is JSON, which goes through the same
 * readers as a fresh answer.
 */
import { Json, type JsonObject } from '@/core/json'
import type { ApiClient } from '@/core/network/api_client'
import { path } from '@/core/network/api_path'
import { readPage } from '@/core/network/page'
import { apiClientProvider } from '@/core/providers'
import { provider } from '@/platform/container/container'
import { readNotification } from '../domain/notification'
import { readNotificationSettings } from '../domain/notification_settings'

/**
 * Sent with each inbox request, so that the pages, the unread count and marking as read all speak
 * of the same inbox.
 */
const protocol = 'inbox-v3'
const inboxKept = 'notifications-inbox-v3'
const settingsKept = 'notification-settings'

export class NotificationsRepository {
  constructor(private readonly api: ApiClient) {}

  /**
   * Only the first page, asked for without a cursor, is kept. Keeping later ones under the same
   * key would replace the start of the inbox with its middle.
   */
  readonly fetchPage = (cursor?: string) =>
    this.api.getPage(path`/notifications`, readNotification, {
      query: { protocol, cursor },
      ...(cursor === undefined && { keepAs: inboxKept }),
    })

  /**
   * Must use the reader of the page that was kept, with the same entries.
   */
  readonly keptFirstPage = () => this.api.keptAnswer(inboxKept, readPage(readNotification))

  unreadCount() {
    return this.api.getObject(path`/notifications/unread`, json => json.integer('count'), {
      query: { protocol },
    })
  }

  markAllRead() {
    return this.api.send('POST', path`/notifications/read`, { query: { protocol } })
  }

  settings() {
    return this.api.getObject(path`/notifications/settings`, readNotificationSettings, {
      keepAs: settingsKept,
    })
  }

  /**
   * Gives what the last reading or change has kept, without asking the service.
   */
  keptSettings() {
    return this.api.keptAnswer(settingsKept, readNotificationSettings)
  }

  /** Reads and keeps the settings with which the service has answered a change. */
  hearSettings(settings: JsonObject) {
    // Not waited for: the caller gets the new settings at once. The raw answer is kept, as the
    // reader of kept settings expects JSON.
    void this.api.keepAnswer(settingsKept, settings)
    return readNotificationSettings(Json.of(settings))
  }
}

export const notificationsRepositoryProvider = provider(
  'notificationsRepository',
  ref => new NotificationsRepository(ref.watch(apiClientProvider)),
)
