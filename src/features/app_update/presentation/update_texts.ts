import { texts } from '@/core/l10n/texts'

export const updateTexts = texts({
  en: {
    isOut: (version: string) => `Version ${version} is out`,
    downloading: (percent: string) => `Downloading the update… ${percent}`,
    waitingFor: {
      network: (percent: string) => `Waiting for network… ${percent}`,
      wifi: (percent: string) => `Waiting for Wi-Fi… ${percent}`,
      retry: (percent: string) => `Waiting to retry… ${percent}`,
      other: (percent: string) => `Download paused… ${percent}`,
    },
    needsPermission: 'Allow tavo to install updates',
    installing: 'Installing…',
    failed: "The update didn't download",

    restarts: 'Tavo closes for a moment and opens again.',
    update: 'Update',
    retry: 'Retry',
    install: 'Install',
    allow: 'Allow',
    restartDownload: 'Restart download',
    later: 'Later',
  },
  ru: {
    isOut: version => `Вышла новая версия ${version}`,
    downloading: percent => `Загружается обновление… ${percent}`,
    waitingFor: {
      network: percent => `Ожидание сети… ${percent}`,
      wifi: percent => `Ожидание Wi-Fi… ${percent}`,
      retry: percent => `Ожидание повторной попытки… ${percent}`,
      other: percent => `Загрузка приостановлена… ${percent}`,
    },
    needsPermission: 'Разрешите tavo устанавливать обновления',
    installing: 'Устанавливается…',
    failed: 'Обновление не загрузилось',

    restarts: 'Tavo закроется на мгновение и откроется снова.',
    update: 'Обновить',
    retry: 'Повторить',
    install: 'Установить',
    allow: 'Разрешить',
    restartDownload: 'Скачать заново',
    later: 'Позже',
  },
})
