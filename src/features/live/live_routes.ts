import { plannedScreen, screen } from '@/app/widgets/screen/screen'
import type { Route } from '@/platform/navigation/page'
import { liveLocation, newStreamLocation, shareStreamLocation, streamLocation } from './live_locations'

export const liveTab = plannedScreen(liveLocation, 'LIVE', 'LIVE')

export const liveRoutes: readonly Route[] = [
  plannedScreen(newStreamLocation, 'New stream', 'Новый эфир', 'fullscreen'),
  plannedScreen(streamLocation, 'Live stream', 'Эфир', 'fullscreen'),
  screen(shareStreamLocation, () => import('@/features/chat/presentation/share_sheet'), {
    kind: 'sheet',
    title: { en: 'Send as a message', ru: 'Отправить в личные сообщения' },
    over: streamLocation,
    more: { kind: 'stream' },
  }),
]
