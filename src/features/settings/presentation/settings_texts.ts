import { texts } from '@/core/l10n/texts'

export const settingsTexts = texts({
  en: {
    app: 'App',
    notifications: {
      title: 'Notifications',
      explanation:
        'Choose notifications for posts, follows, messages, calls and streams. You can pause them temporarily. Turning off push does not remove events from Notifications.',
    },
    pausedUntil: (time: string) => `Paused until ${time}`,
    licences: {
      title: 'Open source licenses',
      explanation:
        'Lists third-party app components and their licenses. Viewing this section does not change settings or account data.',
    },
  },
  ru: {
    app: 'Приложение',
    notifications: {
      title: 'Уведомления',
      explanation:
        'Выберите уведомления о публикациях, подписках, сообщениях, звонках и эфирах. Их можно временно приостановить. Выключение push не удаляет события из раздела «Уведомления».',
    },
    pausedUntil: time => `Приостановлены до ${time}`,
    licences: {
      title: 'Лицензии компонентов',
      explanation:
        'Список сторонних компонентов приложения и их лицензий. Просмотр этого раздела не меняет настройки или данные аккаунта.',
    },
  },
})
