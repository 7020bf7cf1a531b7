/*
 * Sets the settings screens up for the gallery, each in a phone frame of its own height. The
 * account rows also stand alone, permanently busy and with handlers that do nothing, which shows
 * the waiting state without a sign-out.
 */
import type { Gallery } from '@/gallery/gallery'
import { Phone } from '@/gallery/phone'
import { AccountSettingsView } from './account_settings'
import LanguageScreen from './language_screen'
import LicencesScreen from './licences_screen'
import SettingsScreen from './settings_screen'

const nothing = () => {}

export default {
  settings: (
    <Phone height={760}>
      <SettingsScreen />
    </Phone>
  ),
  'leaving the account': (
    <Phone height={200}>
      <AccountSettingsView busy signOut={nothing} deleteAccount={nothing} />
    </Phone>
  ),
  language: (
    <Phone height={300}>
      <LanguageScreen />
    </Phone>
  ),
  licences: (
    <Phone height={640}>
      <LicencesScreen />
    </Phone>
  ),
} satisfies Gallery
