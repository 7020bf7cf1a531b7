import { texts } from '@/core/l10n/texts'

export const settingsTexts = texts({
  en: {
    app: 'App',
    licences: {
      title: 'Open source licenses',
      explanation:
        'Lists third-party app components and their licenses. Viewing this section does not change settings or account data.',
    },
  },
  ru: {
    app: 'Приложение',
    licences: {
      title: 'Лицензии компонентов',
      explanation:
        'Список сторонних компонентов приложения и их лицензий. Просмотр этого раздела не меняет настройки или данные аккаунта.',
    },
  },
})
