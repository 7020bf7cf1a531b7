/*
 * Ties the inbox and its settings to their screens. Each screen sits behind a dynamic import, so
 * its module loads when that function is called, not with this list.
 */
import { screen } from '@/app/widgets/screen/screen'
import type { Route } from '@/platform/navigation/page'
import { notificationSettingsLocation, notificationsLocation } from './notifications_locations'

export const notificationsRoutes: readonly Route[] = [
  screen(notificationsLocation, () => import('./presentation/notifications_screen'), {
    title: { en: 'Notifications', ru: 'Уведомления' },
  }),
  screen(notificationSettingsLocation, () => import('./presentation/notification_settings_screen'), {
    title: { en: 'Notifications', ru: 'Уведомления' },
  }),
]
