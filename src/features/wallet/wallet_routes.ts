import { plannedScreen } from '@/app/widgets/screen/screen'
import type { Route } from '@/platform/navigation/page'
import { giftsLocation, walletLocation } from './wallet_locations'

export const walletRoutes: readonly Route[] = [
  plannedScreen(walletLocation, 'Wallet', 'Кошелёк'),
  plannedScreen(giftsLocation, 'Gifts', 'Подарки'),
]
