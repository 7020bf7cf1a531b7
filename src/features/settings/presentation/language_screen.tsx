/*
 * Lets the member follow the phone's language or fix the app to Russian or English. The rows hold
 * no choice of their own: the value is watched from the language provider, and a selection goes
 * back to it.
 */
import { ScrollBody } from '@/app/widgets/layout/scroll_body'
import { SettingTitle } from '@/app/widgets/rows/explanation'
import { RadioRows } from '@/app/widgets/rows/radio_rows'
import { TopBar } from '@/app/widgets/top_bar/top_bar'
import { appLanguageProvider } from '@/core/l10n/language'
import { phoneLocaleProvider } from '@/core/l10n/localizations'
import { useTexts } from '@/core/l10n/react'
import { useOperations, useWatch } from '@/platform/container/react'
import { languageTexts } from './language_texts'

export default function LanguageScreen() {
  const t = useTexts(languageTexts)
  const phone = useWatch(phoneLocaleProvider)
  const { value } = useWatch(appLanguageProvider)
  const language = useOperations(appLanguageProvider)
  // On a Russian phone the system row has "Русский" below it. The const assertion keeps the values
  // as literals, so a choice is typed as one of three and not as any string.
  const options = [
    { value: 'system', title: t.system, subtitle: t[phone] },
    { value: 'ru', title: t.ru },
    { value: 'en', title: t.en },
  ] as const
  return (
    <>
      <TopBar title={<SettingTitle title={t.title} explanation={t.explanation} />} />
      <ScrollBody>
        <RadioRows
          label={t.title}
          options={options}
          value={value}
          onChanged={choice => language.select(choice)}
        />
      </ScrollBody>
    </>
  )
}
