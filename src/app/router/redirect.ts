import type { SessionState } from '@/core/auth/session'
import type { LoginFlowState } from '@/features/auth/presentation/login_flow'

/** A session of which it is known whether somebody is signed in. */
export type KnownSession = Exclude<SessionState, { phase: 'restoring' }>

/** Where a session begins. */
export function startOf(session: KnownSession): string {
  if (session.phase === 'signedOut') return '/login'
  return session.newAccount ? '/signup/photo' : '/reels'
}

/** Keeps members off the pages of the sign-in, and everybody else on them. */
export function redirect(
  path: string,
  session: KnownSession,
  flow: Pick<LoginFlowState, 'email' | 'registrationToken'>,
): string | undefined {
  if (session.phase === 'signedIn') return isSignIn(path) || path === '/splash' ? startOf(session) : undefined
  return isSignIn(path) ? stepBefore(path, flow) : startOf(session)
}

export const isSignIn = (location: string) => /^\/login(?![^/?#])/.test(location)

/** A step of the sign-in cannot be opened without what the steps before it have brought, nor a code be used twice. */
function stepBefore(path: string, { email, registrationToken }: Parameters<typeof redirect>[2]) {
  if (path === '/login/code') {
    if (registrationToken !== undefined) return '/login/register'
    return email === undefined ? '/login/email' : undefined
  }
  return path === '/login/register' && registrationToken === undefined ? '/login/email' : undefined
}
