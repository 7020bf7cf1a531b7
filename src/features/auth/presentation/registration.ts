import { ApiException } from '@/core/network/api_exception'
import type { ProfileLimits } from '@/features/profile/domain/profile_limits'
import { isUsernameRefusal } from '@/features/profile/domain/username_refusal'
import { checkForm } from '../domain/check_form'
import type { RegistrationForm } from '../domain/registration_form'
import type { LoginFlowController, LoginRefusal } from './login_flow'
import { isInvitationRefusal } from './pending_invitation_controller'

/** Sends the form on, unless something is wrong with it. */
export async function submitForm(flow: LoginFlowController, limits: ProfileLimits): Promise<void> {
  flow.showProblems()
  const { form, refusal } = flow.state
  const checked = checkForm(form, limits)
  if ('account' in checked && !refusedField(refusal, form)) await flow.register(checked.account)
}

/** Which part of the form a refusal concerns. */
export function subjectOf({ error }: LoginRefusal) {
  if (isUsernameRefusal(error)) return 'username'
  if (isInvitationRefusal(error)) return 'invitation'
  const code = error instanceof ApiException ? error.code : undefined
  if (code === 'too_young') return 'birthDate'
  return code === 'registration_expired' ? 'address' : 'nothing'
}

/** The field that still holds what the service has refused: sent again, it would be refused again. */
export function refusedField(refusal: LoginRefusal | undefined, form: RegistrationForm) {
  const subject = refusal && subjectOf(refusal)
  if (subject !== 'username' && subject !== 'birthDate') return undefined
  return form[subject].trim() === refusal!.form[subject].trim() ? subject : undefined
}
