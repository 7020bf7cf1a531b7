import { createElement } from 'react'
import { type SessionState, sessionProvider } from '@/core/auth/session'
import { navigationLocationProvider } from '@/core/navigation/navigation_location'
import { provider } from '@/platform/container/container'
import { Navigator } from '@/platform/navigation/navigator'
import type { Route } from '@/platform/navigation/page'
import { ScreenBoundary } from '../frame/screen_boundary'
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

/** What breaks inside of a screen stays there. */
const apart = (route: Route): Route => ({
  ...route,
  build: page => createElement(ScreenBoundary, null, route.build(page)),
  ...(route.over && { over: route.over.map(apart) }),
  ...(route.tabs && { tabs: route.tabs.map(apart) }),
})

const isSignIn = (path: string) => path === '/login' || path.startsWith('/login/')

export const routerProvider = provider(
  'router',
  ref => {
    const router = new Navigator({
      routes: routes.map(apart),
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
