/*
 * Ties the three settings paths to their screens, each imported only on demand, and gives their
 * titles in both languages. The licences page alone is marked as rare.
 */
import { screen } from '@/app/widgets/screen/screen'
import type { Route } from '@/platform/navigation/page'
import { languageLocation, licencesLocation, settingsLocation } from './settings_locations'

export const settingsRoutes: readonly Route[] = [
  screen(settingsLocation, () => import('./presentation/settings_screen'), {
    title: { en: 'Settings', ru: 'Настройки' },
  }),
  screen(languageLocation, () => import('./presentation/language_screen'), {
    title: { en: 'Language', ru: 'Язык' },
  }),
  screen(licencesLocation, () => import('./presentation/licences_screen'), {
    title: { en: 'Open source licenses', ru: 'Лицензии компонентов' },
    isRare: true,
  }),
]
