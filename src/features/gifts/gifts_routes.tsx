/*
 * Connects the address of a gift collection with its screen, which is imported only on demand.
 */
import { screen } from '@/app/widgets/screen/screen'
import type { Route } from '@/platform/navigation/page'
import { giftCollectionLocation } from './gifts_locations'

export const giftsRoutes: readonly Route[] = [
  screen(giftCollectionLocation, () => import('./presentation/gift_collection_screen'), {
    title: { en: 'Gift collection', ru: 'Коллекция подарков' },
  }),
]
