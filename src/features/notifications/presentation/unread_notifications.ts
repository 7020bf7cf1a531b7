import { type Errands, errandsProvider } from '@/core/errands'
import { accountValue } from '@/core/values/account_value'
import { LoadedValue } from '@/core/values/loaded_value'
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
  /** The list on the screen has all news. */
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

  /** The service says how many unread entries there are now. */
  readonly hear = (count: number) => {
    this.forgetList()
    this.learn(() => count)
  }

  /** From now on, no earlier list counts, nor one on its way: it lacks news, or is not what the member sees. */
  readonly forgetList = () => {
    this.#news++
    this.#isListed = false
  }

  /** Call this when the list is asked for, and the returned function when it is there. */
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
      // New entries have come since, which the member may not have seen: they must stay unread.
      if (this.#news !== known) return
      await this.#inbox.markAllRead()
      // If something came meanwhile, the service has told the new count with it.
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
