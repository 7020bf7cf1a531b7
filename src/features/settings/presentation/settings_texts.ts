/*
 * Holds the words of the settings page in English and Russian. Notifications, pip and licences are
 * objects because their rows spread them whole: title and explanation are prop names there, and
 * renaming one would change what the row receives.
 */
import { texts } from '@/core/l10n/texts'

export const settingsTexts = texts({
  en: {
    app: 'App',
    notifications: {
      title: 'Notifications',
      explanation:
        'Choose notifications for posts, follows, messages, calls and streams. You can pause them temporarily. Turning off push does not remove events from Notifications.',
    },
    // A function, so that each language puts the time where its sentence needs it. The caller
    // formats the time first: "18:30" becomes "Paused until 18:30".
    pausedUntil: (time: string) => `Paused until ${time}`,
    pip: {
      title: 'Picture in picture',
      explanation:
        'Allows a small call or stream window inside Tavo and above other apps. Turning this off disables both forms of PiP and restores the current session to full screen. The choice is saved on this phone; the system window also needs OS permission.',
    },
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
    // Same parameter as in the English entry, which is where its string type is written.
    pausedUntil: time => `Приостановлены до ${time}`,
    pip: {
      title: 'Картинка в картинке',
      explanation:
        'Разрешает маленькое окно звонка или эфира внутри Tavo и поверх других приложений. Если выключить, оба варианта PiP отключаются. Текущий сеанс возвращается на полный экран. Выбор сохраняется на этом телефоне; системное окно также требует разрешения ОС.',
    },
    licences: {
      title: 'Лицензии компонентов',
      explanation:
        'Список сторонних компонентов приложения и их лицензий. Просмотр этого раздела не меняет настройки или данные аккаунта.',
    },
  },
})
