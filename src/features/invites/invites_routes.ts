import { screen } from '@/app/widgets/screen/screen'
import { welcomeLocation } from '@/features/auth/auth_locations'
import type { Route } from '@/platform/navigation/page'
import {
  invitationLocation,
  inviteCodeLocation,
  invitesLocation,
  scanInviteLocation,
} from './invites_locations'

export const invitesRoutes: readonly Route[] = [
  screen(invitesLocation, () => import('./presentation/invites_screen'), {
    title: { en: 'Invite to Tavo', ru: 'Пригласить в Tavo' },
  }),
  screen(inviteCodeLocation, () => import('./presentation/invite_code_screen'), { over: welcomeLocation }),
  screen(scanInviteLocation, () => import('./presentation/scan_invite_screen'), { over: welcomeLocation }),
  screen(invitationLocation, () => import('./presentation/invitation_screen'), { over: welcomeLocation }),
]
