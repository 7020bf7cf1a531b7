import { accountValue } from '@/core/account_value'
import { type Errands, errandsProvider } from '@/core/errands'
import { LoadedValue } from '@/core/loaded_value'
import { controllerProvider } from '@/platform/container/container'
import { notificationEventsProvider } from '../data/notification_events'
import {
  type NotificationsRepository,
  notificationsRepositoryProvider,
} from '../data/notifications_repository'

/**
 * How many entries of the inbox the member has not seen yet. Whatever is listed while they look becomes read, and no
 * sooner: the list would not learn any more what is new.
 */
export class UnreadNotifications extends LoadedValue<number> {
  readonly #inbox: Pick<NotificationsRepository, 'unreadCount' | 'markAllRead'>
  readonly #errands: Pick<Errands, 'run'>
  #isSeen = false
  #news = 0
  /** The list knows of all news. */
  #isListed = false
  #hasNewEntries = false

  constructor(
    inbox: Pick<NotificationsRepository, 'unreadCount' | 'markAllRead'>,
    errands: Pick<Errands, 'run'>,
  ) {
    super(() => inbox.unreadCount())
    this.#inbox = inbox
    this.#errands = errands
  }

  /** The service says how many there are now. */
  readonly hear = (count: number) => {
    this.forgetList()
    this.learn(() => count)
  }

  /** What was listed until now, and what is still on its way, does not know of all news, or is not what the member sees. */
  readonly forgetList = () => {
    this.#news++
    this.#isListed = false
  }

  /** The list is asked for. Whoever does that tells what has come of it. */
  readonly list = () => {
    const known = this.#news
    return (hasNewEntries: boolean) => {
      if (this.#news !== known) return
      this.#isListed = true
      this.#hasNewEntries ||= hasNewEntries
      this.#markRead()
    }
  }

  /** The member looks at the inbox, until the returned function is called. */
  readonly look = () => {
    this.#isSeen = true
    this.#markRead()
    return () => {
      this.#isSeen = false
    }
  }

  #markRead() {
    const isToMark = this.#hasNewEntries || (this.state.value ?? 0) > 0
    if (!(this.#isSeen && this.#isListed && isToMark)) return
    const known = this.#news
    this.#hasNewEntries = false
    this.#errands.run('inbox read', async () => {
      // Nobody may have seen what has come since.
      if (this.#news !== known) return
      await this.#inbox.markAllRead()
      // What came meanwhile has told the count itself.
      if (this.#news === known) this.update(() => 0)
    })
  }
}

export const unreadNotificationsProvider = controllerProvider('unreadNotifications', ref => {
  const unread = new UnreadNotifications(
    ref.watch(notificationsRepositoryProvider),
    ref.watch(errandsProvider),
  )
  ref.onDispose(ref.watch(notificationEventsProvider).listen(unread.hear))
  return accountValue(ref, unread)
})
