/*
 * Ties each login location to the screen that it shows. The welcome screen is imported directly
 * and so is part of this module's own code, while the others are dynamic imports that load when
 * their function is called. They all name the welcome location as the one they lie over. A
 * location without an entry here gets no screen from this list.
 */
import { screen } from '@/app/widgets/screen/screen'
import type { Route } from '@/platform/navigation/page'
import {
  codeLocation,
  emailLocation,
  invitationLocation,
  inviteCodeLocation,
  registerLocation,
  scanInviteLocation,
  welcomeLocation,
} from './auth_locations'
import { WelcomeScreen } from './presentation/welcome_screen'

export const authRoutes: readonly Route[] = [
  // The first thing that anybody sees: it comes with the app.
  { path: welcomeLocation.path, build: () => <WelcomeScreen /> },
  screen(emailLocation, () => import('./presentation/email_screen'), { over: welcomeLocation }),
  screen(codeLocation, () => import('./presentation/code_screen'), { over: welcomeLocation }),
  screen(registerLocation, () => import('./presentation/register_screen'), { over: welcomeLocation }),
  screen(inviteCodeLocation, () => import('./presentation/invite_code_screen'), { over: welcomeLocation }),
  screen(scanInviteLocation, () => import('./presentation/scan_invite_screen'), { over: welcomeLocation }),
  screen(invitationLocation, () => import('./presentation/invitation_screen'), { over: welcomeLocation }),
]
