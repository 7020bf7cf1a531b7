import type { RegistrationForm } from './registration_form'

/** A request of the way in: for a code, with a code, for the account. */
export type LoginRequest = 'sendCode' | 'verify' | 'register'

/** Why the last request came to nothing. The next one takes it back. */
export interface LoginRefusal {
  readonly request: LoginRequest
  readonly error: unknown
  /** What of the form it concerns. */
  readonly about: 'invitation' | 'username' | 'birthDate' | 'address' | 'nothing'
  /** The form as it was then. */
  readonly form: RegistrationForm
}

/** The field that still holds what the service has refused: sent again, it would be refused again. */
export function refusedField(refusal: LoginRefusal | undefined, form: RegistrationForm) {
  if (refusal?.about !== 'username' && refusal?.about !== 'birthDate') return undefined
  const { about } = refusal
  return form[about].trim() === refusal.form[about].trim() ? about : undefined
}
