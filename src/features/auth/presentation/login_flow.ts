import type { AccountLabel, AuthTokens } from '@/core/auth/login'
import { type SessionController, sessionProvider } from '@/core/auth/session'
import type { SessionLease } from '@/core/auth/token_storage'
import { LocalStorageUnavailable, UserFacingError } from '@/core/errors/user_facing_error'
import { present } from '@/core/json'
import { ApiException } from '@/core/network/api_exception'
import { Controller, controllerProvider } from '@/platform/container/container'
import { sameMembers } from '@/platform/container/same_members'
import { SecureStorageUnavailable } from '@/platform/files/secure_storage'
import { type AuthRepository, authRepositoryProvider } from '../data/auth_repository'
import { type KeptLoginProgress, keptLoginProgressProvider, type LoginProgress } from '../data/login_progress'
import type { NewAccount } from '../domain/new_account'
import { emptyForm, type RegistrationForm } from '../domain/registration_form'
import {
  isInvitationRefusal,
  type PendingInvitationController,
  pendingInvitationProvider,
} from './pending_invitation_controller'

/** What the service is asked for: a code, the check of a code, an account. */
export type LoginRequest = 'sendCode' | 'verify' | 'register'

/** Why the last request came to nothing. The next one takes it back. */
export interface LoginRefusal {
  readonly request: LoginRequest
  readonly error: unknown
  /** The form as it was sent. */
  readonly form: RegistrationForm
}

export interface LoginFlowState extends LoginProgress {
  /** False for a moment after the app has started. */
  readonly isRestored: boolean
  /** What the service is asked for now: one thing at a time. */
  readonly running?: LoginRequest
  readonly refusal?: LoginRefusal
  /** From the first attempt to send the form on, it shows all that is wrong with it. */
  readonly isChecked: boolean
}

/** Where to go on; 'invitation' when nobody has invited the person yet. */
export type LoginStep = 'code' | 'register' | 'invitation'

/** A field that is undefined takes back what was chosen. */
export type FormChange = { readonly [Field in keyof RegistrationForm]?: RegistrationForm[Field] | undefined }

interface Needs {
  /** The repository of the session at the time of the call. */
  readonly repository: () => AuthRepository
  readonly session: SessionController
  readonly kept: KeptLoginProgress
  readonly invitations: Pick<PendingInvitationController, 'current' | 'drop' | 'clear'>
}

const beginning = { form: emptyForm, isChecked: false }

/** The way into the app, from the address to the session, or to the new account. Its screens share one. */
export class LoginFlowController extends Controller<LoginFlowState> {
  readonly #needs: Needs
  readonly restored: Promise<void>
  /** Replaced as soon as nobody waits for the answer to the last request. */
  #attempt = {}
  /** The login that a code has brought when nobody waited any more. Entered again, the code brings the same one. */
  #unused: { readonly mail: Mail; readonly tokens: AuthTokens } | undefined

  constructor(needs: Needs) {
    super({ ...beginning, isRestored: false })
    this.#needs = needs
    this.restored = this.#restore()
  }

  async sendCode(email: string): Promise<LoginStep | undefined> {
    const { form, registrationToken, ...last } = this.state
    const mailId = last.email === email ? last.mailId : undefined
    // Whoever comes back from the form has already proved that the address is theirs.
    if (last.email === email && registrationToken !== undefined) return this.#afterProof()
    const asked = present({ email, mailId, form })
    return this.#request('sendCode', asked, async reach => {
      // Kept before the request: phones may discard the page as soon as its person looks for the mail.
      await reach(asked)
      try {
        const { resendIn } = await this.#needs.repository().sendCode(email)
        await reach({ email, mailId: crypto.randomUUID(), resendAvailableAt: inSeconds(resendIn), form })
      } catch (error) {
        if (!(error instanceof ApiException) || error.code !== 'resend_cooldown') throw error
        // Whoever asks again too early has a code already.
        const { resendIn } = error
        const resendAvailableAt = resendIn === undefined ? undefined : inSeconds(resendIn)
        const isReached = await reach(present({ email, mailId, resendAvailableAt, form }))
        // The refusal shows on the next screen, where the code is entered.
        if (isReached && !resendAvailableAt) this.#refuse('verify', error, form)
      }
      return 'code'
    })
  }

  async verify(code: string): Promise<LoginStep | undefined> {
    const progress = progressOf(this.state)
    const { email, mailId } = progress
    if (email === undefined) throw new Error('A code is verified only after one was sent')
    const lease = this.#needs.session.lease()
    return this.#request('verify', progress, async (reach, isCurrent) => {
      const repository = this.#needs.repository()
      const result = await repository.verify(email, code, mailId)
      if (result.status === 'registrationRequired') {
        await reach({ ...progress, registrationToken: result.registrationToken })
        return this.#afterProof()
      }
      if (isCurrent()) await this.#signIn(result.tokens, { label: { name: email } }, lease)
      else {
        this.#unused = { mail: progress, tokens: result.tokens }
        await this.#giveBackUnused()
      }
      return undefined
    })
  }

  change(part: FormChange) {
    const form = present({ ...this.state.form, ...part }) as RegistrationForm
    this.state = { ...this.state, form }
    void this.#needs.kept.write(progressOf(this.state))
  }

  /** For somebody who says that they have an account: it may have been made elsewhere since the service was asked. */
  hasAccount() {
    const { registrationToken: _, ...state } = this.state
    this.state = state
    void this.#needs.kept.write(progressOf(state))
  }

  /** Something of the new account is filled in. */
  get hasBegunForm() {
    return !sameMembers(this.state.form, emptyForm)
  }

  showProblems() {
    this.state = { ...this.state, isChecked: true }
  }

  async register(account: NewAccount): Promise<void> {
    const { registrationToken } = this.state
    const lease = this.#needs.session.lease()
    await this.#request('register', progressOf(this.state), async () => {
      const invitation = await this.#needs.invitations.current()
      if (!invitation || registrationToken === undefined)
        throw new Error('An account is created only with an invitation in hand, for a confirmed address')
      const { code } = invitation
      const tokens = await this.#needs
        .repository()
        .register(account, code, registrationToken)
        .catch(async error => {
          if (isInvitationRefusal(error)) await this.#needs.invitations.drop(code)
          throw error
        })
      await this.#signIn(tokens, { label: { name: account.displayName }, newAccount: true }, lease)
      return undefined
    })
  }

  /**
   * For who leaves the address or the code: the answer is not waited for any more, and its refusal concerns no other
   * step. An account that is being created is waited for wherever its person goes.
   */
  leave() {
    if (this.state.running === 'register') return
    const { running: _, refusal: __, ...state } = this.state
    this.#attempt = {}
    this.state = state
  }

  /** Forgets everything once somebody is signed in: nobody else may find here what was typed. */
  reset() {
    this.#attempt = {}
    this.state = { ...beginning, isRestored: this.state.isRestored }
    void this.#needs.kept.clear()
    void this.#giveBackUnused()
  }

  /** Runs one request at a time. `reach` keeps how far it has come, unless nobody waits for it any more. */
  async #request(
    request: LoginRequest,
    progress: LoginProgress,
    ask: (
      reach: (progress: LoginProgress) => Promise<boolean>,
      isCurrent: () => boolean,
    ) => Promise<LoginStep | undefined>,
  ): Promise<LoginStep | undefined> {
    const { running, isRestored, isChecked } = this.state
    if (running) return undefined
    const attempt = {}
    this.#attempt = attempt
    const isCurrent = () => this.isCurrent && this.#attempt === attempt
    const show = (reached: LoginProgress) => {
      this.state = { ...reached, isRestored, isChecked, running: request }
      void this.#giveBackUnused()
    }
    const reach = async (reached: LoginProgress) => {
      if (isCurrent()) await this.#needs.kept.write(reached)
      if (isCurrent()) show(reached)
      return isCurrent()
    }
    show(progress)
    try {
      const step = await ask(reach, isCurrent)
      return isCurrent() ? step : undefined
    } catch (error) {
      if (isCurrent()) this.#refuse(request, error, progress.form)
      if (!(error instanceof UserFacingError)) throw error
      return undefined
    } finally {
      if (isCurrent()) {
        const { running: _, ...state } = this.state
        this.state = state
      }
    }
  }

  #refuse(request: LoginRequest, error: unknown, form: RegistrationForm) {
    const { registrationToken, ...state } = this.state
    const refusal = { request, error, form }
    // The token is dropped once it has expired: nobody can register with it.
    const isExpired = error instanceof ApiException && error.code === 'registration_expired'
    this.state = isExpired ? { ...state, refusal } : { ...this.state, refusal }
    if (isExpired) void this.#needs.kept.write(progressOf(this.state))
  }

  /** Ends the unused login as soon as its code can't be entered once more. */
  async #giveBackUnused() {
    const unused = this.#unused
    if (!unused || (this.isCurrent && isSameMail(unused.mail, this.state))) return
    this.#unused = undefined
    await this.#needs.repository().logout(unused.tokens)
  }

  async #afterProof(): Promise<LoginStep> {
    return (await this.#needs.invitations.current()) ? 'register' : 'invitation'
  }

  /**
   * The last step of every way in. `lease` belongs to the session that the tokens were asked for in: when that is
   * over, they are given back and this fails.
   */
  async #signIn(
    tokens: AuthTokens,
    options: { label: AccountLabel; newAccount?: boolean },
    lease: SessionLease,
  ): Promise<void> {
    const { session, repository, invitations } = this.#needs
    const isIn = await session.signIn(tokens, options, lease).catch(error => {
      // The same request brings the same tokens again, once there is room for them.
      if (!(error instanceof SecureStorageUnavailable)) throw error
      throw new LocalStorageUnavailable(error.message, { cause: error })
    })
    if (!isIn) {
      await repository().logout(tokens)
      throw new ApiException({})
    }
    if (this.#unused?.tokens.refreshToken === tokens.refreshToken) this.#unused = undefined
    this.reset()
    await invitations.clear()
  }

  async #restore() {
    const attempt = this.#attempt
    const progress = await this.#needs.kept.read()
    this.state = { ...this.state, ...(this.#attempt === attempt && progress), isRestored: true }
  }
}

type Mail = Pick<LoginProgress, 'email' | 'mailId'>

const isSameMail = (a: Mail, b: Mail) => a.email === b.email && a.mailId === b.mailId

const inSeconds = (seconds: number) => new Date(Date.now() + seconds * 1000)

const progressOf = ({
  email,
  mailId,
  resendAvailableAt,
  registrationToken,
  form,
}: LoginProgress): LoginProgress => present({ email, mailId, resendAvailableAt, registrationToken, form })

export const loginFlowProvider = controllerProvider(
  'loginFlow',
  ref =>
    new LoginFlowController({
      repository: () => ref.read(authRepositoryProvider),
      // This window gets another session controller when it becomes the active one.
      session: ref.watch(sessionProvider.controller),
      kept: ref.read(keptLoginProgressProvider),
      invitations: ref.read(pendingInvitationProvider.controller),
    }),
  { keepAlive: true },
)
