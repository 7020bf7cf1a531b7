/*
 * Ties the call paths to their screens. Each screen is imported inside a function, so its code is
 * loaded on demand and not with the list of routes.
 */
import { screen } from '@/app/widgets/screen/screen'
import type { Route } from '@/platform/navigation/page'
import { callLocation, callsLocation } from './calls_locations'

export const callsRoutes: readonly Route[] = [
  screen(callsLocation, () => import('./presentation/call_history_screen'), {
    title: { en: 'Calls', ru: 'Звонки' },
  }),
  screen(callLocation, () => import('./presentation/call_screen'), { kind: 'fullscreen' }),
]
