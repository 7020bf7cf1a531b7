/*
 * Checks which language the app speaks, given the phone's locales and a choice kept in storage.
 * Each test builds its own scope through phone, with files in memory and locales that can be
 * changed while it runs. The answer is read the way a notification would get it, after the kept
 * choice is restored, or by listening to the locale itself.
 */
import { expect, test, vi } from 'vitest'
import { Controller, controllerProvider, createScope, override } from '@/platform/container/container'
import { filesProvider } from '@/platform/files/files'
import { memoryFiles } from '@/platform/files/memory_files'
import { preferredLocalesProvider } from '@/platform/screen/locales'
import type { JsonObject } from '../json'
import { deviceStoreProvider } from '../storage/local_store'
import { appLanguageProvider } from './language'
import { appLocaleProvider, readAppLocalizations } from './localizations'

/**
 * Stands for the phone's settings: setting the state lets everything that watches the locales
 * follow.
 */
class PhoneLocales extends Controller<readonly string[]> {
  change(...locales: string[]) {
    this.state = locales
  }
}

async function phone(locales: string[], kept?: JsonObject) {
  const settings = controllerProvider('phoneLocales', () => new PhoneLocales(locales), { keepAlive: true })
  const scope = createScope({
    overrides: [
      override(filesProvider, memoryFiles),
      override(preferredLocalesProvider, ref => ref.watch(settings)),
    ],
  })
  // Has to be written before the language provider is first read, because its controller reads the
  // entry once, on creation.
  if (kept) await scope.read(deviceStoreProvider).write('language', kept)
  const spoken = async () => (await readAppLocalizations(scope)).localeName
  return { scope, settings: scope.read(settings.controller), spoken }
}

// The first locale that the app speaks wins, even behind others: German, Russian, English gives
// Russian. With none, English is spoken.
test.each([
  [['ru-RU'], undefined, 'ru'],
  [['fr-FR', 'en-US'], undefined, 'en'],
  [['de-DE', 'ru-RU', 'en-US'], undefined, 'ru'],
  [['uk-UA', 'kk-KZ'], undefined, 'en'],
  [[], undefined, 'en'],
  [['ru-RU'], { language: 'en' }, 'en'],
  [['ru-RU'], { language: 'system' }, 'ru'],
])('a phone set to %j that kept %j speaks %s', async (locales, kept, expected) => {
  const { spoken } = await phone(locales, kept)
  expect(await spoken()).toBe(expected)
})

test.each([{ language: 'fr' }, { language: 2 }, { lang: 'en' }])(
  'the unreadable choice %j is reported, and the phone’s language spoken, also where no screen is open',
  async kept => {
    // Silences the expected report and lets it be counted.
    const report = vi.spyOn(console, 'error').mockReturnValue()
    const { spoken } = await phone(['ru-RU'], kept)
    expect(await spoken()).toBe('ru')
    expect(report).toHaveBeenCalledOnce()
    report.mockRestore()
  },
)

test('a choice counts at once, and the phone only while nothing else is chosen', async () => {
  const { scope, settings, spoken } = await phone(['en-US'])
  const heard: string[] = []
  scope.listen(appLocaleProvider, locale => heard.push(locale))
  // Waits for the restore, so that the steps below start from a settled “system”.
  await spoken()
  const language = scope.read(appLanguageProvider.controller)

  settings.change('ru-RU', 'en-US')
  settings.change('en-US')
  // Not awaited on purpose: the locale must have changed before the write is done.
  const stored = language.select('ru')
  expect(scope.read(appLocaleProvider)).toBe('ru')
  // Goes unheard, since Russian is chosen. It shows once “system” is back: German is not spoken,
  // so the last entry heard is English.
  settings.change('de-DE')
  await Promise.all([stored, language.select('system')])

  expect(heard).toEqual(['ru', 'en', 'ru', 'en'])
  expect(await scope.read(deviceStoreProvider).read('language')).toEqual({ language: 'system' })
})
