import { KeptRecord } from '@/core/auth/kept_record'
import { type SessionController, sessionProvider, sessionUserIdProvider } from '@/core/auth/session'
import { UserFacingError } from '@/core/errors/user_facing_error'
import { present } from '@/core/json'
import { ApiException } from '@/core/network/api_exception'
import {
  isInvitationRefusal,
  type PendingInvitationController,
  pendingInvitationProvider,
} from '@/features/invites/presentation/pending_invitation_controller'
import { type ProfileRules, profileRulesProvider } from '@/features/profile/domain/profile_rules'
import { isUsernameRefusal } from '@/features/profile/domain/username_refusal'
import { Controller, controllerProvider } from '@/platform/container/container'
import { secureStorageProvider } from '@/platform/secure_storage'
import { type AuthRepository, authRepositoryProvider } from '../data/auth_repository'
import type { NewAccount } from '../domain/new_account'
import {
  checkForm,
  emptyForm,
  type RegistrationForm,
  readRegistrationForm,
} from '../domain/registration_form'
import { type LoginFlowController, loginFlowProvider } from './login_flow'

/** Why the service did not take a form, and what of it that concerns. */
export interface Refusal {
  readonly error: UserFacingError
  readonly about: 'invitation' | 'username' | 'birthDate' | 'address' | 'nothing'
  readonly form: RegistrationForm
}

export interface RegistrationState {
  /** False for a moment, while what was typed before a reload is looked for. */
  readonly isRestored: boolean
  readonly form: RegistrationForm
  /** From the first attempt to send it on, the form shows all that is wrong with it. */
  readonly isChecked: boolean
  readonly isLoading: boolean
  readonly refusal?: Refusal
}

/** An undefined member takes back what was chosen. */
export type FormChange = { readonly [Field in keyof RegistrationForm]?: RegistrationForm[Field] | undefined }

interface Needs {
  readonly repository: () => AuthRepository
  readonly rules: () => ProfileRules
  readonly session: SessionController
  readonly flow: LoginFlowController
  readonly invitations: Pick<PendingInvitationController, 'current' | 'clear'>
  readonly kept: KeptRecord<RegistrationForm>
}

/**
 * The form that makes a member. What was typed outlives the screen: somebody may go and look for another
 * invitation, or confirm the address once more.
 */
export class RegistrationController extends Controller<RegistrationState> {
  readonly #needs: Needs

  constructor(needs: Needs) {
    super({ isRestored: false, form: emptyForm, isChecked: false, isLoading: false })
    this.#needs = needs
    void this.#restore()
  }

  change(part: FormChange) {
    const form = present({ ...this.state.form, ...part }) as RegistrationForm
    this.state = { ...this.state, form }
    void this.#needs.kept.write(form)
  }

  async submit(): Promise<void> {
    const { form, isLoading } = this.state
    if (isLoading) return
    this.state = { ...this.state, isChecked: true }
    const checked = checkForm(form, this.#needs.rules())
    if ('problems' in checked || refusedField(this.state)) return

    const { refusal: _, ...state } = this.state
    this.state = { ...state, isLoading: true }
    try {
      await this.#register(checked.account)
    } catch (error) {
      if (!(error instanceof UserFacingError)) throw error
      const about = subjectOf(error)
      if (about === 'invitation') await this.#needs.invitations.clear()
      this.state = { ...this.state, refusal: { error, about, form } }
    } finally {
      this.state = { ...this.state, isLoading: false }
    }
  }

  /** For who goes back to confirm the address: the form waits, without what was refused for the old one. */
  startOver() {
    const { refusal: _, ...state } = this.state
    this.state = state
    this.#needs.flow.dropRegistration()
  }

  /** Somebody is signed in: nobody else may find here what was typed. */
  forget() {
    this.state = { isRestored: true, form: emptyForm, isChecked: false, isLoading: this.state.isLoading }
    void this.#needs.kept.clear()
  }

  async #register(account: NewAccount) {
    const { session, flow, invitations, repository } = this.#needs
    const lease = session.lease()
    const invitation = await invitations.current()
    const { registrationToken } = flow.state
    if (!invitation || registrationToken === undefined)
      throw new Error('An account is created only with an invitation in hand, for a confirmed address')
    const tokens = await repository().register(account, invitation.code, registrationToken)
    await flow.finishSignIn(tokens, { label: { name: account.displayName }, newAccount: true }, lease)
  }

  async #restore() {
    const form = await this.#needs.kept.read()
    this.state = { ...this.state, ...(form && { form }), isRestored: true }
  }
}

/** The field that still holds what the service has refused: sent again, it would be refused again. */
export function refusedField({ refusal, form }: Pick<RegistrationState, 'refusal' | 'form'>) {
  if (refusal?.about !== 'username' && refusal?.about !== 'birthDate') return undefined
  const { about } = refusal
  return form[about].trim() === refusal.form[about].trim() ? about : undefined
}

function subjectOf(error: unknown): Refusal['about'] {
  if (isUsernameRefusal(error)) return 'username'
  if (isInvitationRefusal(error)) return 'invitation'
  const code = error instanceof ApiException ? error.code : undefined
  if (code === 'too_young') return 'birthDate'
  return code === 'registration_expired' ? 'address' : 'nothing'
}

export const registrationProvider = controllerProvider(
  'registration',
  ref => {
    const registration = new RegistrationController({
      repository: () => ref.read(authRepositoryProvider),
      rules: () => ref.read(profileRulesProvider),
      session: ref.watch(sessionProvider.controller),
      flow: ref.watch(loginFlowProvider.controller),
      invitations: ref.read(pendingInvitationProvider.controller),
      kept: new KeptRecord(ref.read(secureStorageProvider), 'auth.registration', readRegistrationForm),
    })
    ref.listen(sessionUserIdProvider, userId => userId !== undefined && registration.forget())
    return registration
  },
  { keepAlive: true },
)
