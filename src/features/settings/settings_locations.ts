/*
 * Defines the paths of the settings page and its two subpages.
 */
import { defineLocation } from '@/platform/navigation/location'

export const settingsLocation = defineLocation('/settings')
export const languageLocation = defineLocation('/settings/language')
export const licencesLocation = defineLocation('/settings/licences')
