import { texts } from '@/core/l10n/texts'

/** What hosts and guests are asked before they leave the air, on the stream's screen or in the small window. */
export const endQuestions = texts({
  en: {
    host: { title: 'End the stream?', confirm: 'End', cancel: 'Keep streaming' },
    guest: {
      title: 'Leave the air?',
      message: 'You will keep watching the stream',
      confirm: 'Leave the air',
    },
    closing: 'The stream closes, too',
    opening: 'You are on stage in another stream, and leave it when you open this one',
  },
  ru: {
    host: { title: 'Завершить эфир?', confirm: 'Завершить', cancel: 'Продолжить' },
    guest: {
      title: 'Покинуть эфир?',
      message: 'Вы продолжите смотреть трансляцию',
      confirm: 'Покинуть эфир',
    },
    closing: 'Трансляция тоже закроется',
    opening: 'Вы на сцене другой трансляции и покинете её, если откроете эту',
  },
})
