/*
 * Puts the settings together on one scrolling page: the app's own, then privacy, then the account.
 * AppSettings reads the current language and any pause of notifications to show them under their
 * rows, while the rows for notifications, language and licences lead to other pages. The other
 * sections bring their own data, so this page passes them no values.
 */
import { Bell, ChevronRight, FileText, Globe } from 'lucide-react'
import { ScrollBody } from '@/app/widgets/layout/scroll_body'
import { ListRow } from '@/app/widgets/rows/list_row'
import { SectionTitle } from '@/app/widgets/rows/section_title'
import { TopBar } from '@/app/widgets/top_bar/top_bar'
import { appLanguageProvider } from '@/core/l10n/language'
import { phoneLocaleProvider } from '@/core/l10n/localizations'
import { useTexts } from '@/core/l10n/react'
import { formatHourMinute } from '@/core/l10n/time_formats'
import { UpdatesSetting } from '@/features/app_update/presentation/updates_setting'
import { notificationSettingsLocation } from '@/features/notifications/notifications_locations'
import { notificationSettingsProvider } from '@/features/notifications/presentation/notification_settings'
import { PrivacySettings } from '@/features/privacy/presentation/privacy_settings'
import { useWatch } from '@/platform/container/react'
import { usePage } from '@/platform/navigation/use_page'
import { languageLocation, licencesLocation } from '../settings_locations'
import { AccountSettings } from './account_settings'
import { CallsReach } from './calls_reach'
import { languageTexts } from './language_texts'
import { PipSetting } from './pip_setting'
import { settingsTexts } from './settings_texts'

/**
 * CallsReach goes in as a child of the privacy settings and may render nothing, so its place can
 * be empty.
 */
export default function SettingsScreen() {
  return (
    <>
      <TopBar />
      <ScrollBody>
        <AppSettings />
        <PrivacySettings>
          <CallsReach />
        </PrivacySettings>
        <AccountSettings />
      </ScrollBody>
    </>
  )
}

function AppSettings() {
  const t = useTexts(settingsTexts)
  const language = useTexts(languageTexts)
  const { nav } = usePage()
  // Undefined while the choice is not known, and the language row then has no subtitle. With
  // "system" on an English phone it reads "System (English)" in the English interface; a fixed
  // choice shows just that language's own name.
  const { value: choice } = useWatch(appLanguageProvider)
  const phone = useWatch(phoneLocaleProvider)
  // Selects the one field this section needs from the notification settings. It is undefined
  // before they have loaded, and without a pause the row simply gets no subtitle.
  const pausedUntil = useWatch(notificationSettingsProvider, ({ value }) => value?.pausedUntil)
  return (
    <section>
      <SectionTitle text={t.app} />
      <ListRow
        icon={<Bell aria-hidden="true" />}
        {...t.notifications}
        subtitle={pausedUntil && t.pausedUntil(formatHourMinute(pausedUntil))}
        trailing={<ChevronRight aria-hidden="true" />}
        onClick={() => nav.push(notificationSettingsLocation())}
      />
      <ListRow
        icon={<Globe aria-hidden="true" />}
        title={language.title}
        explanation={language.explanation}
        subtitle={
          choice && (choice === 'system' ? `${language.system} (${language[phone]})` : language[choice])
        }
        trailing={<ChevronRight aria-hidden="true" />}
        onClick={() => nav.push(languageLocation())}
      />
      <PipSetting />
      <UpdatesSetting />
      <ListRow
        icon={<FileText aria-hidden="true" />}
        {...t.licences}
        trailing={<ChevronRight aria-hidden="true" />}
        onClick={() => nav.push(licencesLocation())}
      />
    </section>
  )
}
