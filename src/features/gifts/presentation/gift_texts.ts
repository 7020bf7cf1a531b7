/*
 * Holds the collection's title and picks a gift's name in the current language.
 */
import { texts } from '@/core/l10n/texts'
import type { GiftDefinition } from '../domain/gift'

export const giftTexts = texts({
  en: { collection: 'Gift collection', nameOf: (gift: GiftDefinition) => gift.nameEn },
  ru: { collection: 'Коллекция подарков', nameOf: gift => gift.nameRu },
})
