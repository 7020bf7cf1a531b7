import { createElement } from 'react'
import { sessionProvider } from '@/core/auth/session'
import { navigationLocationProvider } from '@/core/navigation/navigation_location'
import { type Opening, pendingOpeningProvider } from '@/core/navigation/pending_opening'
import { loginFlowProvider } from '@/features/auth/presentation/login_flow'
import { provider } from '@/platform/container/container'
import { type BackButton, BrowserBackButton } from '@/platform/navigation/back_button'
import { findPages } from '@/platform/navigation/matching'
import { Navigator } from '@/platform/navigation/navigator'
import { splitLocation } from '@/platform/navigation/page'
import { BrokenPage } from '../frame/broken_page'
import { linkedLocationProvider } from '../links/linked_location'
import { NotFoundScreen } from './not_found_screen'
import { isSignIn, redirect, startOf } from './redirect'
import { routes } from './routes'

/** The phone's Back button lasts as long as the app, while the pages that it leads through go with their session. */
export const backButtonProvider = provider<BackButton>(
  'backButton',
  ref => {
    const backButton = new BrowserBackButton()
    ref.onDispose(() => backButton.dispose())
    if (backButton.opened !== undefined) ref.read(pendingOpeningProvider).open(backButton.opened)
    return backButton
  },
  { keepAlive: true },
)

/**
 * The pages of the session. Each has a stack of its own, so that nothing that one account has opened can be seen
 * or pressed in the next. Absent until it is known who is signed in.
 */
export const routerProvider = provider(
  'router',
  ref => {
    const backButton = ref.read(backButtonProvider)
    const session = ref.watch(sessionProvider)
    const opening = ref.read(pendingOpeningProvider)
    const { show } = ref.read(navigationLocationProvider.controller)
    if (
      session.phase === 'restoring' ||
      (session.phase === 'signedOut' && !ref.watch(loginFlowProvider, flow => flow.isRestored))
    ) {
      show(undefined)
      return undefined
    }
    const userId = session.phase === 'signedIn' ? session.userId : undefined
    const router = new Navigator(
      {
        routes,
        notFound: () => createElement(NotFoundScreen),
        broken: (error, retry) => createElement(BrokenPage, { error, retry }),
        redirect: path => redirect(path, session, ref.read(loginFlowProvider)),
        owner: userId,
        start: startOf(session),
      },
      backButton,
    )
    ref.onDispose(() => router.dispose())

    const open = ({ location: opened, isOver, userId: recipient = userId }: Opening) => {
      if (recipient !== userId || router.path === '/signup/photo') return false
      const { path } = splitLocation(opened)
      let location = opened
      const pages = findPages(routes, path)
      if (!isOver && pages?.at(-1)?.route.isInner) {
        // A link could make members report, or send to their friends, what they don't see.
        const below = pages.at(-2)?.location
        if (below === undefined) return true
        location = below
      }
      if (!pages) {
        const linkedLocation = ref.read(linkedLocationProvider)
        if (!linkedLocation) return false
        location = linkedLocation(path) ?? opened
      }
      if (isSignIn(location) === (userId !== undefined)) {
        // For members, a page of the sign-in is dropped. A page for members, if there is such, waits for a sign-in.
        return userId !== undefined || !findPages(routes, location)
      }
      if (!isOver) router.go(location)
      // Whoever left the app in a conversation comes back to it, not to a second one over it.
      else if (router.location !== location) void router.push(location)
      return true
    }
    ref.onDispose(opening.serve(open))
    ref.listen(linkedLocationProvider, () => opening.retry())

    const moved = () => {
      show(router.path)
      // A new member sees the steps of the sign-up first: what is to be opened comes after them.
      opening.retry()
    }
    moved()
    ref.onDispose(router.listen(moved))
    return router
  },
  { keepAlive: true },
)
