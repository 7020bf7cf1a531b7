import { createElement } from 'react'
import { sessionProvider } from '@/core/auth/session'
import { navigationLocationProvider } from '@/core/navigation/navigation_location'
import { loginFlowProvider } from '@/features/auth/presentation/login_flow'
import { provider } from '@/platform/container/container'
import { findPages } from '@/platform/navigation/matching'
import { Navigator } from '@/platform/navigation/navigator'
import type { Route } from '@/platform/navigation/page'
import { ScreenBoundary } from '../frame/screen_boundary'
import { linkedLocationProvider } from '../links/linked_location'
import { NotFoundScreen } from './not_found_screen'
import { redirect } from './redirect'
import { routes } from './routes'

/** What breaks inside of a screen stays there. */
const apart = (route: Route): Route => ({
  ...route,
  build: page => createElement(ScreenBoundary, null, route.build(page)),
  ...(route.tabs && { tabs: route.tabs.map(apart) }),
})

export const routerProvider = provider(
  'router',
  ref => {
    // Asked also while it is being made.
    let made: Navigator | undefined
    const router = new Navigator({
      routes: routes.map(apart),
      notFound: () => createElement(NotFoundScreen),
      redirect: path =>
        redirect(path, {
          session: ref.read(sessionProvider),
          flow: ref.read(loginFlowProvider),
          link: findPages(routes, path) ? undefined : ref.read(linkedLocationProvider)(path),
          wanted: made?.stack()[0]?.query.get('to') ?? undefined,
        }),
      waitingRoom: '/splash',
    })
    made = router
    ref.onDispose(() => router.dispose())
    ref.listen(sessionProvider, () => router.refresh())
    void ref.read(loginFlowProvider.controller).restored.then(() => router.refresh())

    const { show } = ref.read(navigationLocationProvider.controller)
    show(router.path)
    ref.onDispose(router.listen(() => show(router.path)))
    return router
  },
  { keepAlive: true },
)
