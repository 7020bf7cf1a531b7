/*
 * Lists the routes for invitations: one screen, imported on demand, with its title in both
 * languages.
 */
import { screen } from '@/app/widgets/screen/screen'
import type { Route } from '@/platform/navigation/page'
import { invitesLocation } from './invites_locations'

export const invitesRoutes: readonly Route[] = [
  screen(invitesLocation, () => import('./presentation/invites_screen'), {
    title: { en: 'Invite to Tavo', ru: 'Пригласить в Tavo' },
  }),
]
