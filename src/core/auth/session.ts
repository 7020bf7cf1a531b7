import { Controller, controllerProvider, provider } from '@/platform/container/container'
import { lifecycleProvider } from '@/platform/page/lifecycle'
import { activeWindowProvider } from '@/platform/page/windows'
import { Backoff } from '../backoff'
import { reporter } from '../errors/reporter'
import type { UserFacingError } from '../errors/user_facing_error'
import { present } from '../json'
import { mustUpdateProvider } from '../network/app_outdated'
import { type AccountLabel, type AuthTokens, loginOf } from './login'
import { type SessionLease, type TokenStorage, tokenStorageProvider } from './token_storage'

/** Who is signed in on this phone. */
export type SessionState = { readonly generation: number } & (
  | {
      readonly phase: 'restoring'
      /** Why the protected storage could not be read yet; it is tried again. */
      readonly problem?: unknown
    }
  | {
      readonly phase: 'signedOut'
      /** Why the service ended the session. */
      readonly reason?: UserFacingError
      /** The accounts that can be chosen on this phone. */
      readonly savedAccountIds: ReadonlySet<string>
      /** Whose data stay here. Absent while that is not certain: then nothing may be deleted. */
      readonly remainingIds?: ReadonlySet<string>
      /** The account that was put aside to add another one: whoever thinks better of it goes on there. */
      readonly leftId?: string
    }
  | {
      readonly phase: 'signedIn'
      readonly userId: string
      /** Just registered, still without a photo. */
      readonly newAccount: boolean
    }
)

type Turn<State = SessionState> = State extends unknown ? Omit<State, 'generation'> : never

export class SessionController extends Controller<SessionState> {
  readonly #backoff = new Backoff([1_000, 2_000, 5_000, 15_000])

  constructor(private readonly storage: TokenStorage) {
    super({ phase: 'restoring', generation: 0 })
  }

  /** Reads who was signed in last, and does not give up: a failure says nothing about the logins. */
  async restore(): Promise<void> {
    while (this.isCurrent && this.state.phase === 'restoring') {
      try {
        const login = await this.storage.rereadActive()
        if (this.state.phase !== 'restoring') return
        return login ? this.#turn({ phase: 'signedIn', userId: login.userId, newAccount: false }) : this.end()
      } catch (problem) {
        if (this.state.phase !== 'restoring') return
        if (!this.state.problem) reporter.reportError(problem, 'session not restored yet')
        this.state = { ...this.state, problem }
      }
      await this.#backoff.pause()
    }
  }

  /** Cuts the wait for the next attempt at restoring short. */
  hurry() {
    this.#backoff.hurry()
  }

  override dispose() {
    this.#backoff.stop()
  }

  /** False when the sign-in took longer than the session that it was started in. */
  async signIn(
    tokens: AuthTokens,
    { label, newAccount = false }: { label?: AccountLabel; newAccount?: boolean },
    lease: SessionLease,
  ): Promise<boolean> {
    const login = loginOf(tokens, label)
    if (!(await this.storage.storeLogin(login, lease))) return false
    this.#turn({ phase: 'signedIn', userId: login.userId, newAccount })
    return true
  }

  /** Forgets the login. Gives its tokens, for the service to end the session as well. */
  async signOut(): Promise<AuthTokens | undefined> {
    const lease = this.lease()
    const tokens = await this.storage.takeTokens(lease)
    if (lease.isCurrent) this.end()
    return tokens
  }

  /** Puts the current login aside, under this label, and goes on as another kept account, or signed out. */
  async switchAccount(userId: string | undefined, label?: AccountLabel): Promise<boolean> {
    if (this.state.phase === 'restoring') return false
    const leftId = this.state.phase === 'signedIn' ? this.state.userId : undefined
    if (!(await this.storage.switchLogin(userId, label, this.lease()))) return false
    if (userId === undefined) this.end(undefined, leftId)
    else this.#turn({ phase: 'signedIn', userId, newAccount: false })
    return true
  }

  /** The session is over, whatever the storage says. */
  end(reason?: UserFacingError, leftId?: string) {
    const { savedAccountIds, remainingIds } = this.storage
    this.#turn(present({ phase: 'signedOut' as const, reason, savedAccountIds, remainingIds, leftId }))
  }

  lease(): SessionLease {
    const { generation } = this.state
    const login = this.storage.generation
    const isCurrent = () =>
      this.isCurrent && this.state.generation === generation && this.storage.generation === login
    return {
      get isCurrent() {
        return isCurrent()
      },
    }
  }

  #turn(next: Turn) {
    this.state = { ...next, generation: this.state.generation + 1 }
  }
}

export const sessionProvider = controllerProvider(
  'session',
  ref => {
    const session = new SessionController(ref.watch(tokenStorageProvider))
    const lifecycle = ref.watch(lifecycleProvider)
    ref.onDispose(lifecycle.listen(() => lifecycle.state === 'resumed' && session.hurry()))
    // Only one window has a session. The one that takes over finds out anew who is signed in.
    const isActive = ref.watch(activeWindowProvider, state => state === 'active')
    if (isActive && !ref.watch(mustUpdateProvider)) void session.restore()
    return session
  },
  { keepAlive: true },
)

export const sessionUserIdProvider = provider('sessionUserId', ref =>
  ref.watch(sessionProvider, state => (state.phase === 'signedIn' ? state.userId : undefined)),
)

/** Changes with every sign-in and sign-out, also when the same member comes back. */
export const sessionGenerationProvider = provider('sessionGeneration', ref =>
  ref.watch(sessionProvider, state => state.generation),
)

/** Proof that the session goes on. Take it once when work starts, and ask it after every wait. */
export const sessionLeaseProvider = provider('sessionLease', ref => {
  ref.watch(sessionGenerationProvider)
  return ref.watch(sessionProvider.controller).lease()
})
