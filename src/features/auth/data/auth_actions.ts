import { type SessionController, sessionProvider } from '@/core/auth/session'
import { outboxesProvider } from '@/core/outbox/outboxes'
import { provider } from '@/platform/container/container'
import { type AuthRepository, authRepositoryProvider } from './auth_repository'

/** The ways out of an account. The other accounts of this phone stay. */
export class AuthActions {
  constructor(
    private readonly session: SessionController,
    /** The repository of the session at the time of the call. */
    private readonly repository: () => AuthRepository,
    /** Removes what the account still had to send. */
    private readonly forget: (userId: string) => Promise<void>,
  ) {}

  /** Signs out on this phone first, and then at the service, whether that can be reached or not. */
  readonly signOut = async (): Promise<void> => {
    const { state } = this.session
    const tokens = await this.session.signOut()
    if (!tokens) return
    try {
      if (state.phase === 'signedIn') await this.forget(state.userId)
    } finally {
      await this.repository().logout(tokens)
    }
  }

  /** After the service has deleted the account: nobody may go on in it, also when its login cannot be removed. */
  readonly endSessionAfter = async (): Promise<void> => {
    const { state } = this.session
    const lease = this.session.lease()
    try {
      await this.session.signOut()
    } finally {
      if (lease.isCurrent) this.session.end()
      if (state.phase === 'signedIn') await this.forget(state.userId)
    }
  }
}

export const authActionsProvider = provider(
  'authActions',
  ref =>
    new AuthActions(
      ref.watch(sessionProvider.controller),
      () => ref.read(authRepositoryProvider),
      userId => ref.read(outboxesProvider).forget(userId),
    ),
  { keepAlive: true },
)
