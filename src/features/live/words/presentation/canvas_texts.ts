/*
 * The words that the views of a canvas share, in English and Russian, under the same keys in both.
 */
import { texts } from '@/core/l10n/texts'

export const canvasTexts = texts({
  en: {
    layers: 'Layers',
    add: 'Add text',
    notAllowed: 'Only the host and on-air guests can add layers',
    muted: "You can't write in this chat now",
  },
  ru: {
    layers: 'Наложения',
    add: 'Добавить текст',
    notAllowed: 'Наложения добавляют ведущий и гости эфира',
    muted: 'Сейчас вы не можете писать в этот чат',
  },
})
