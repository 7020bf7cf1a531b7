import { KeptRecord } from '@/core/auth/kept_record'
import { type Json, present } from '@/core/json'
import { provider } from '@/platform/container/container'
import { secureStorageProvider } from '@/platform/secure_storage'

/** How far somebody has come on the way into the app. */
export interface LoginProgress {
  /** Where the last code was sent to. */
  readonly email?: string
  /** Before that the service sends no other code. */
  readonly resendAvailableAt?: Date
  /** Shows the service that the address is confirmed; it has no account yet. */
  readonly registrationToken?: string
}

export type KeptLoginProgress = KeptRecord<LoginProgress>

const readLoginProgress = (json: Json): LoginProgress =>
  present({
    email: json.optional.text('email'),
    resendAvailableAt: json.optional.time('resendAvailableAt'),
    registrationToken: json.optional.text('registrationToken'),
  })

export const keptLoginProgressProvider = provider<KeptLoginProgress>(
  'keptLoginProgress',
  ref => new KeptRecord(ref.watch(secureStorageProvider), 'auth.progress', readLoginProgress),
)
