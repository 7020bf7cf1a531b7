import { defineLocation } from '@/platform/navigation/location'

export const settingsLocation = defineLocation('/settings')
export const notificationSettingsLocation = defineLocation('/settings/notifications')
export const languageLocation = defineLocation('/settings/language')
export const licencesLocation = defineLocation('/settings/licences')
