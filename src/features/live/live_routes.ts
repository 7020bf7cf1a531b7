import { plannedScreen } from '@/app/widgets/screen/screen'
import type { Route } from '@/platform/navigation/page'
import { liveLocation, newStreamLocation, streamLocation } from './live_locations'

export const liveTab = plannedScreen(liveLocation, 'LIVE', 'LIVE')

export const liveRoutes: readonly Route[] = [
  plannedScreen(newStreamLocation, 'New stream', 'Новый эфир', 'fullscreen'),
  plannedScreen(streamLocation, 'Live stream', 'Эфир', 'fullscreen'),
]
