import { accountValue } from '@/core/account_value'
import { LoadedValue } from '@/core/loaded_value'
import { controllerProvider } from '@/platform/container/container'
import { notificationEventsProvider } from '../data/notification_events'
import {
  type NotificationsRepository,
  notificationsRepositoryProvider,
} from '../data/notifications_repository'

/** How many entries of the inbox the member has not seen yet. Whatever is unread while they look becomes read. */
export class UnreadNotifications extends LoadedValue<number> {
  readonly #inbox: Pick<NotificationsRepository, 'unreadCount' | 'markAllRead'>
  #isSeen = false
  #isMarking = false
  #news = 0

  constructor(inbox: Pick<NotificationsRepository, 'unreadCount' | 'markAllRead'>) {
    super(() => inbox.unreadCount())
    this.#inbox = inbox
  }

  /** The service says how many there are now. */
  readonly hear = (count: number) => {
    this.#news++
    this.update(() => count)
    void this.#markRead()
  }

  /** The member looks at the inbox, until the returned function is called. */
  readonly look = () => {
    this.#isSeen = true
    void this.#markRead()
    return () => {
      this.#isSeen = false
    }
  }

  protected override async load() {
    await super.load()
    void this.#markRead()
  }

  async #markRead() {
    if (this.#isMarking) return
    this.#isMarking = true
    try {
      while (this.#isSeen && this.isCurrent && (this.state.value ?? 0) > 0) {
        const known = this.#news
        await this.#inbox.markAllRead()
        // What came meanwhile has told the count itself, and may be unread.
        if (this.#news === known) this.update(() => 0)
      }
    } catch (error) {
      // The next look, or the next entry, tries again.
      this.reportFailure(error)
    } finally {
      this.#isMarking = false
    }
  }
}

export const unreadNotificationsProvider = controllerProvider('unreadNotifications', ref => {
  const unread = new UnreadNotifications(ref.watch(notificationsRepositoryProvider))
  ref.onDispose(ref.watch(notificationEventsProvider).listen(unread.hear))
  return accountValue(ref, unread)
})
