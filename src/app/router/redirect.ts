import type { SessionState } from '@/core/auth/session'
import type { LoginFlowState } from '@/features/auth/presentation/login_flow'
import type { LinkedLocation } from '../links/linked_location'

interface Situation {
  readonly session: SessionState
  readonly flow: Pick<LoginFlowState, 'isRestored' | 'email' | 'registrationToken'>
  /** What the path means when it is no location of the app. */
  readonly link?: LinkedLocation | undefined
  /** Where the member wanted to go before the sign-in. */
  readonly wanted?: string | undefined
}

/** Keeps everybody on their side of the sign-in. Screens never navigate because of it. */
export function redirect(path: string, { session, flow, link, wanted }: Situation): string | undefined {
  switch (session.phase) {
    case 'restoring':
      return '/splash'
    case 'signedOut':
      if (!flow.isRestored) return '/splash'
      if (link) return link.isForMembers ? welcomeOnTheWayTo(link.location) : link.location
      return isSignIn(path) ? stepBefore(path, flow) : '/login'
    case 'signedIn':
      if (link?.isForMembers) return link.location
      if (!link && !isSignIn(path) && path !== '/splash') return undefined
      return session.newAccount ? '/signup/photo' : (wanted ?? '/reels')
  }
}

const isSignIn = (path: string) => path === '/login' || path.startsWith('/login/')

/** In the location, so that it outlives a page that is discarded while its person reads the code. */
const welcomeOnTheWayTo = (location: string) => `/login?${new URLSearchParams({ to: location })}`

/** A step of the sign-in cannot be opened without what the steps before it have brought. */
function stepBefore(path: string, { email, registrationToken }: Situation['flow']) {
  const isMissing =
    (path === '/login/code' && email === undefined) ||
    (path === '/login/register' && registrationToken === undefined)
  return isMissing ? '/login/email' : undefined
}
