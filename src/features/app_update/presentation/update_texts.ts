/*
 * Holds the words about an update in English and Russian, under the same keys. Some keys are
 * looked up by value: the phase of an update, the reason for its pause and the label of its
 * action. `restarts` and `loses` can be joined into one message, so each has to stand as a full
 * sentence.
 */
import { texts } from '@/core/l10n/texts'

export const updateTexts = texts({
  en: {
    isOut: (version: string) => `Version ${version} is out`,
    // The percent comes with its sign, as in "43%", or as an empty string while the progress is
    // unknown, so the sentence must also work without it.
    downloading: (percent: string) => `Downloading the update… ${percent}`,
    waitingFor: {
      // The keys of this group are the values of `update.pause`.
      network: (percent: string) => `Waiting for network… ${percent}`,
      wifi: (percent: string) => `Waiting for Wi-Fi… ${percent}`,
      retry: (percent: string) => `Waiting to retry… ${percent}`,
      other: (percent: string) => `Download paused… ${percent}`,
    },
    needsPermission: 'Not enough space for the update',
    installing: 'Installing…',
    failed: "The update didn't download",

    restarts: 'Tavo will close for a moment and open again.',
    loses: 'A call or a stream will end, and unsaved changes will be lost.',
    update: 'Update',
    retry: 'Retry',
    install: 'Install',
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
    needsPermission: 'Не хватает места для обновления',
    installing: 'Устанавливается…',
    failed: 'Обновление не загрузилось',

    restarts: 'Tavo закроется на мгновение и откроется снова.',
    loses: 'Звонок или эфир прервётся, а несохранённые изменения пропадут.',
    update: 'Обновить',
    retry: 'Повторить',
    install: 'Установить',
    restartDownload: 'Скачать заново',
    later: 'Позже',
  },
})
