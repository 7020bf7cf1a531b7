import { accountList } from '@/core/paging/account_list'
import { controllerProvider } from '@/platform/container/container'
import { notificationEventsProvider } from '../data/notification_events'
import { notificationsRepositoryProvider } from '../data/notifications_repository'
import type { AppNotification } from '../domain/notification'

/** The inbox: what happened to the member, the latest first. */
export const notificationsProvider = controllerProvider('notifications', ref => {
  const { fetchPage, keptFirstPage } = ref.watch(notificationsRepositoryProvider)
  return accountList<AppNotification>(
    ref,
    { fetchPage, keptFirstPage, keyOf: ({ id }) => id },
    notificationEventsProvider,
  )
})
