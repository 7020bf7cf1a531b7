/*
 * Ties the wallet's path to its screen, imported only when the loader is called.
 */
import { screen } from '@/app/widgets/screen/screen'
import type { Route } from '@/platform/navigation/page'
import { walletLocation } from './wallet_locations'

export const walletRoutes: readonly Route[] = [
  screen(walletLocation, () => import('./presentation/tavo_wallet_screen'), {
    title: { en: 'Wallet', ru: 'Кошелёк' },
  }),
]
