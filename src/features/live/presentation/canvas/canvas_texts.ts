/*
 * Holds the words that the canvas editor and its sheet of layers share, in both languages.
 */
import { texts } from '@/core/l10n/texts'

export const canvasTexts = texts({
  en: {
    layers: 'Layers',
    add: 'Add text',
    notAllowed: 'Only the host and on-air guests can add layers',
  },
  ru: {
    layers: 'Наложения',
    add: 'Добавить текст',
    notAllowed: 'Наложения добавляют ведущий и гости эфира',
  },
})
