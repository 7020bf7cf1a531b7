/*
 * Ties the live locations to their screens: a tab, and two fullscreen pages over it. Each screen's
 * code is imported only when its loader runs.
 */
import { screen } from '@/app/widgets/screen/screen'
import type { Route } from '@/platform/navigation/page'
import { liveLocation, newStreamLocation, streamLocation } from './live_locations'

export const liveTab = screen(liveLocation, () => import('./finding/presentation/live_discover_screen'), {
  title: { en: 'LIVE', ru: 'LIVE' },
})

export const liveRoutes: readonly Route[] = [
  screen(newStreamLocation, () => import('./hosting/presentation/live_host_screen'), {
    kind: 'fullscreen',
    isRare: true,
    over: liveLocation,
    title: { en: 'New stream', ru: 'Новый эфир' },
  }),
  screen(
    streamLocation,
    () => {
      // The largest part of what the screen needs, which it would ask for last by itself.
      import('@/core/livekit/media_room').catch(() => {})
      // The import above isn't awaited and its failure is swallowed, so only this one decides
      // whether the screen loads.
      return import('./watching/presentation/live_viewer_screen')
    },
    { kind: 'fullscreen', isRare: true, over: liveLocation },
  ),
]
