import type { Page } from '@/core/network/page'
import { accountList } from '@/core/paging/account_list'
import { controllerProvider } from '@/platform/container/container'
import { notificationEventsProvider } from '../data/notification_events'
import { notificationsRepositoryProvider } from '../data/notifications_repository'
import type { AppNotification } from '../domain/notification'
import { unreadNotificationsProvider } from './unread_notifications'

const withReadState = (page: Page<AppNotification>, isRead: (entry: AppNotification) => boolean) => ({
  ...page,
  items: page.items.map(entry => ({ ...entry, isRead: isRead(entry) })),
})

/** The inbox: what happened to the member, the latest first. */
export const notificationsProvider = controllerProvider('notifications', ref => {
  const inbox = ref.watch(notificationsRepositoryProvider)
  const unread = ref.watch(unreadNotificationsProvider.controller)
  /** Entries stay marked as new while the page is open, though the look at it makes them read. */
  const newIds = new Set<string>()
  // An earlier list may have been left before its entries came.
  unread.forgetList()
  return accountList<AppNotification>(
    ref,
    {
      keyOf: ({ id }) => id,
      async fetchPage(cursor) {
        const listed = unread.list()
        const page = await inbox.fetchPage(cursor)
        const news = page.items.filter(({ isRead }) => !isRead)
        for (const { id } of news) newIds.add(id)
        if (cursor === undefined) listed(news.length > 0)
        return withReadState(page, ({ id }) => !newIds.has(id))
      },
      // Kept entries count as read: what was new then is mostly old by now, and the service's answer follows.
      async keptFirstPage() {
        const page = await inbox.keptFirstPage()
        return page && withReadState(page, () => true)
      },
    },
    notificationEventsProvider,
  )
})
