import { screen } from '@/app/widgets/screen/screen'
import type { Route } from '@/platform/navigation/page'
import { codeLocation, emailLocation, registerLocation, welcomeLocation } from './auth_locations'
import { WelcomeScreen } from './presentation/welcome_screen'

export const authRoutes: readonly Route[] = [
  // The first thing that anybody sees: it comes with the app.
  { path: welcomeLocation.path, build: () => <WelcomeScreen /> },
  screen(emailLocation, () => import('./presentation/email_screen'), { over: welcomeLocation }),
  screen(codeLocation, () => import('./presentation/code_screen'), { over: welcomeLocation }),
  screen(registerLocation, () => import('./presentation/register_screen'), { over: welcomeLocation }),
]
