/*
 * Defines the paths of the inbox and of its settings.
 */
import { defineLocation } from '@/platform/navigation/location'

export const notificationsLocation = defineLocation('/notifications')
export const notificationSettingsLocation = defineLocation('/settings/notifications')
