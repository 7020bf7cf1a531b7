import { texts } from '@/core/l10n/texts'

// Each language calls itself by its own name, so that everybody finds theirs.
const languages = { ru: 'Русский', en: 'English' }

export const languageTexts = texts({
  en: {
    ...languages,
    title: 'Language',
    system: 'System',
    explanation:
      'The interface language is saved on this phone. System follows the phone language; Russian and English set Tavo’s language independently.',
  },
  ru: {
    ...languages,
    title: 'Язык',
    system: 'Системный',
    explanation:
      'Язык интерфейса сохраняется на этом телефоне. «Системный» следует языку телефона; русский и английский задают язык Tavo независимо от системы.',
  },
})
