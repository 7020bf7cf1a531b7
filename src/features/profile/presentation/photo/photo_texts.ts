/*
 * Labels for choosing, taking, removing, changing and enlarging a photo, with the same keys in
 * English and Russian.
 */
import { texts } from '@/core/l10n/texts'

export const photoTexts = texts({
  en: {
    choose: 'Choose from gallery',
    take: 'Take photo',
    remove: 'Remove photo',
    change: 'Change photo',
    zoom: 'Zoom photo',
  },
  ru: {
    choose: 'Выбрать из галереи',
    take: 'Сделать фото',
    remove: 'Удалить фото',
    change: 'Изменить фото',
    zoom: 'Увеличить фото',
  },
})
