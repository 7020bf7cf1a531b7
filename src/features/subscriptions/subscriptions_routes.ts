/*
 * Ties the Tavo+ path to its screen, whose code is imported only when the loader is called.
 */
import { screen } from '@/app/widgets/screen/screen'
import type { Route } from '@/platform/navigation/page'
import { tavoPlusLocation } from './subscriptions_locations'

export const subscriptionsRoutes: readonly Route[] = [
  screen(tavoPlusLocation, () => import('./presentation/tavo_plus_screen'), {
    title: { en: 'Tavo+', ru: 'Tavo+' },
  }),
]
