import { KeptRecord } from '@/core/auth/kept_record'
import { type Json, present } from '@/core/json'
import { provider } from '@/platform/container/container'
import { secureStorageProvider } from '@/platform/files/secure_storage'
import { emptyForm, type RegistrationForm, readRegistrationForm } from '../domain/registration_form'

/** How far somebody has come on the way into the app. */
export interface LoginProgress {
  /** The address for which a code was last asked. */
  readonly email?: string
  /** Names the mail with the code. */
  readonly mailId?: string
  /** When the service will send another code. */
  readonly resendAvailableAt?: Date
  /** Shows the service that the address is confirmed; it has no account yet. */
  readonly registrationToken?: string
  /** The new account, as far as it is filled in. */
  readonly form: RegistrationForm
}

export type KeptLoginProgress = KeptRecord<LoginProgress>

const readLoginProgress = (json: Json): LoginProgress =>
  present({
    email: json.optional.text('email'),
    mailId: json.optional.text('mailId'),
    resendAvailableAt: json.optional.time('resendAvailableAt'),
    registrationToken: json.optional.text('registrationToken'),
    form: json.optional.object('form', readRegistrationForm) ?? emptyForm,
  })

export const keptLoginProgressProvider = provider<KeptLoginProgress>(
  'keptLoginProgress',
  ref => new KeptRecord(ref.watch(secureStorageProvider), 'auth.progress', readLoginProgress),
)
