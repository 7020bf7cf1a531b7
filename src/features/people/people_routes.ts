/*
 * Ties each location to its screen, whose module is imported only when the route's function is
 * called. The lists of followers and of followed members share one screen, which `kind` in `more`
 * tells apart.
 */
import { screen } from '@/app/widgets/screen/screen'
import type { Route } from '@/platform/navigation/page'
import { blockedLocation, followersLocation, followingLocation, requestsLocation } from './people_locations'

export const peopleRoutes: readonly Route[] = [
  screen(followersLocation, () => import('./presentation/connections_screen'), {
    more: { kind: 'followers' },
  }),
  screen(followingLocation, () => import('./presentation/connections_screen'), {
    more: { kind: 'following' },
  }),
  screen(requestsLocation, () => import('./presentation/requests_screen'), {
    title: { en: 'Requests', ru: 'Заявки' },
  }),
  screen(blockedLocation, () => import('./presentation/blocked_screen'), {
    title: { en: 'Blocked', ru: 'Заблокированные' },
  }),
]
