import { type SessionController, sessionProvider } from '@/core/auth/session'
import { provider } from '@/platform/container/container'
import { type AuthRepository, authRepositoryProvider } from './auth_repository'

/** The ways out. The other accounts of this phone stay. */
export class AuthActions {
  constructor(
    private readonly session: SessionController,
    /** Of the session at the time of the call. */
    private readonly repository: () => AuthRepository,
  ) {}

  /** On this phone first, and then at the service, whether it can be reached or not. */
  readonly signOut = async (): Promise<void> => {
    const tokens = await this.session.signOut()
    if (tokens) await this.repository().logout(tokens)
  }

  /** After the service has deleted the account: nobody may go on in it, also when its login cannot be removed. */
  readonly endSessionAfter = async (): Promise<void> => {
    const lease = this.session.lease()
    try {
      await this.session.signOut()
    } finally {
      if (lease.isCurrent) this.session.end()
    }
  }
}

export const authActionsProvider = provider(
  'authActions',
  ref => new AuthActions(ref.watch(sessionProvider.controller), () => ref.read(authRepositoryProvider)),
  { keepAlive: true },
)
