import type { AccountLabel, AuthTokens } from '@/core/auth/login'
import { type SessionController, sessionProvider } from '@/core/auth/session'
import type { SessionLease } from '@/core/auth/token_storage'
import { UserFacingError } from '@/core/errors/user_facing_error'
import { present } from '@/core/json'
import { ApiException } from '@/core/network/api_exception'
import {
  type PendingInvitationController,
  pendingInvitationProvider,
} from '@/features/invites/presentation/pending_invitation_controller'
import { Controller, controllerProvider } from '@/platform/container/container'
import { type AuthRepository, authRepositoryProvider } from '../data/auth_repository'
import { type KeptLoginProgress, keptLoginProgressProvider, type LoginProgress } from '../data/login_progress'

export interface LoginFlowState extends LoginProgress {
  /** False for a moment after the app has started. */
  readonly isRestored: boolean
  readonly isLoading: boolean
  readonly error?: unknown
}

/** What comes after a code was checked: 'invitation' when nobody has invited the person yet. */
export type LoginStep = 'enterCode' | 'register' | 'invitation' | 'done'

interface Needs {
  /** Of the session at the time of the call. */
  readonly repository: () => AuthRepository
  readonly session: SessionController
  readonly kept: KeptLoginProgress
  readonly invitations: Pick<PendingInvitationController, 'current' | 'clear'>
}

/** The way into the app. The screens of the sign-in and of the registration share one. */
export class LoginFlowController extends Controller<LoginFlowState> {
  readonly #needs: Needs
  readonly restored: Promise<void>
  /** Another one as soon as nobody waits for the answer to the last request. */
  #attempt = {}
  #lastCheck = { email: '', code: '', key: '' }

  constructor(needs: Needs) {
    super({ isRestored: false, isLoading: false })
    this.#needs = needs
    this.restored = this.#restore()
  }

  /** True when a code is in the mailbox, or on its way there. */
  async sendCode(email: string): Promise<boolean> {
    if (this.state.isLoading) return false
    const isCurrent = this.#start({ email })
    try {
      const { resendIn } = await this.#needs.repository().sendCode(email).catch(sentBefore)
      return await this.#reach(
        { email, resendAvailableAt: new Date(Date.now() + resendIn * 1000) },
        isCurrent,
      )
    } catch (error) {
      this.#fail(error, isCurrent)
      return false
    }
  }

  async verify(code: string): Promise<LoginStep> {
    const { email, resendAvailableAt, registrationToken, isLoading } = this.state
    if (isLoading) return 'enterCode'
    if (email === undefined) throw new Error('A code is verified only after one was sent')
    const progress = present({ email, resendAvailableAt, registrationToken })
    const lease = this.#needs.session.lease()
    const isCurrent = this.#start(progress)
    try {
      const repository = this.#needs.repository()
      const result = await repository.verify(email, code, this.#keyOf(email, code))
      if (result.status === 'authorized') {
        if (isCurrent()) await this.finishSignIn(result.tokens, { label: { name: email } }, lease)
        else await repository.logout(result.tokens)
        return 'done'
      }
      const invitation = await this.#needs.invitations.current()
      const { registrationToken } = result
      if (!(await this.#reach({ ...progress, registrationToken }, isCurrent))) return 'enterCode'
      return invitation ? 'register' : 'invitation'
    } catch (error) {
      this.#fail(error, isCurrent)
      return 'enterCode'
    }
  }

  /**
   * The last step of every way in. `lease` belongs to the session that the tokens were asked for in: when that is
   * over, they are given back and this fails.
   */
  async finishSignIn(
    tokens: AuthTokens,
    options: { label: AccountLabel; newAccount?: boolean },
    lease: SessionLease,
  ): Promise<void> {
    if (!(await this.#needs.session.signIn(tokens, options, lease))) {
      await this.#needs.repository().logout(tokens)
      throw new ApiException({})
    }
    this.reset()
    await this.#needs.invitations.clear()
  }

  /** For who leaves a step: its answer is not waited for any more, and its error concerns no other. */
  leaveStep() {
    const { isLoading: _, error: __, ...state } = this.state
    this.#attempt = {}
    this.state = { ...state, isLoading: false }
  }

  /** The service does not take the token any more: the address has to be confirmed again. */
  dropRegistration() {
    const { email, resendAvailableAt } = this.state
    this.#attempt = {}
    this.#show(present({ email, resendAvailableAt }))
    void this.#needs.kept.clear()
  }

  reset() {
    this.#attempt = {}
    this.#show({})
    void this.#needs.kept.clear()
  }

  #start(progress: LoginProgress) {
    const attempt = {}
    this.#attempt = attempt
    this.#show(progress, true)
    return () => this.isCurrent && this.#attempt === attempt
  }

  /** False when nobody waits for it any more. */
  async #reach(progress: LoginProgress, isCurrent: () => boolean): Promise<boolean> {
    if (!isCurrent()) return false
    await this.#needs.kept.write(progress)
    if (!isCurrent()) return false
    this.#show(progress)
    return true
  }

  #fail(error: unknown, isCurrent: () => boolean) {
    if (isCurrent()) this.state = { ...this.state, isLoading: false, error }
    if (!(error instanceof UserFacingError)) throw error
  }

  #show(progress: LoginProgress, isLoading = false) {
    this.state = { ...progress, isLoading, isRestored: this.state.isRestored }
  }

  /** A code works once: when its answer was lost, the same key brings the answer again. */
  #keyOf(email: string, code: string) {
    if (this.#lastCheck.email !== email || this.#lastCheck.code !== code)
      this.#lastCheck = { email, code, key: crypto.randomUUID() }
    return this.#lastCheck.key
  }

  async #restore() {
    const attempt = this.#attempt
    const progress = await this.#needs.kept.read()
    this.state = { ...(this.#attempt === attempt && progress), ...this.state, isRestored: true }
  }
}

/** Who asks again too early has a code already. */
function sentBefore(error: unknown): { resendIn: number } {
  if (error instanceof ApiException && error.code === 'resend_cooldown' && error.resendIn !== undefined)
    return { resendIn: error.resendIn }
  throw error
}

export const loginFlowProvider = controllerProvider(
  'loginFlow',
  ref =>
    new LoginFlowController({
      repository: () => ref.read(authRepositoryProvider),
      // Another one takes over when this window becomes the active one.
      session: ref.watch(sessionProvider.controller),
      kept: ref.read(keptLoginProgressProvider),
      invitations: ref.read(pendingInvitationProvider.controller),
    }),
  { keepAlive: true },
)
