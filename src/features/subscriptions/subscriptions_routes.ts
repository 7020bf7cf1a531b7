import { plannedScreen } from '@/app/widgets/screen/screen'
import type { Route } from '@/platform/navigation/page'
import { tavoPlusLocation } from './subscriptions_locations'

export const subscriptionsRoutes: readonly Route[] = [plannedScreen(tavoPlusLocation, 'Tavo+', 'Tavo+')]
