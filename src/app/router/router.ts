import { createElement } from 'react'
import { type SessionState, sessionProvider } from '@/core/auth/session'
import { navigationLocationProvider } from '@/core/navigation/navigation_location'
import { provider } from '@/platform/container/container'
import { Navigator } from '@/platform/navigation/navigator'
import { NotFoundScreen } from './plain_screen'
import { routes } from './routes'

/** Keeps everybody on their side of the sign-in. Screens never navigate because of it. */
export function redirect(path: string, session: SessionState): string | undefined {
  switch (session.phase) {
    case 'restoring':
      return '/splash'
    case 'signedOut':
      return isSignIn(path) ? undefined : '/login'
    case 'signedIn':
      if (!isSignIn(path) && path !== '/splash') return undefined
      return session.newAccount ? '/signup/photo' : '/reels'
  }
}

const isSignIn = (path: string) => path === '/login' || path.startsWith('/login/')

export const routerProvider = provider(
  'router',
  ref => {
    const router = new Navigator({
      routes,
      notFound: () => createElement(NotFoundScreen),
      redirect: path => redirect(path, ref.read(sessionProvider)),
      waitingRoom: '/splash',
    })
    ref.onDispose(() => router.dispose())
    ref.listen(sessionProvider, () => router.refresh())

    const { show } = ref.read(navigationLocationProvider.controller)
    show(router.path)
    ref.onDispose(router.listen(() => show(router.path)))
    return router
  },
  { keepAlive: true },
)
