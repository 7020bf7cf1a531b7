import { plannedScreen } from '@/app/widgets/screen/screen'
import type { Route } from '@/platform/navigation/page'
import { callLocation, callsLocation } from './calls_locations'

export const callsRoutes: readonly Route[] = [
  plannedScreen(callsLocation, 'Calls', 'Звонки'),
  plannedScreen(callLocation, 'Call', 'Звонок', 'fullscreen'),
]
