import { provider } from '@/platform/container/container'
import { sessionUserIdProvider } from '../auth/session'
import { reporter } from './reporter'

/** While somebody watches it, reports name the member who is signed in. */
export const errorReportsIdentityProvider = provider('errorReportsIdentity', ref =>
  reporter.setIdentity(ref.watch(sessionUserIdProvider)),
)
