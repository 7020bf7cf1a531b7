import { reporter } from '@/core/errors/reporter'
import { Json, parseJson, present } from '@/core/json'
import { provider } from '@/platform/container/container'
import { type SecureStorage, secureStorageProvider } from '@/platform/secure_storage'
import { Turns } from '@/platform/turns'

/** How far somebody has come on the way into the app. */
export interface LoginProgress {
  /** Where the last code was sent to. */
  readonly email?: string
  /** Before that the service sends no other code. */
  readonly resendAvailableAt?: Date
  /** Shows the service that the address is confirmed; it has no account yet. */
  readonly registrationToken?: string
}

const recordKey = 'auth.progress'
/** Long enough to look for a mail and to fill in a form. */
const lifetime = 60 * 60_000

/**
 * Outlives the page: phones discard it while its person reads the code in another app. In protected storage, for
 * the token in it opens an account.
 */
export class KeptLoginProgress {
  readonly #turns = new Turns()

  constructor(private readonly secrets: SecureStorage) {}

  read(): Promise<LoginProgress> {
    return this.#take(async () => {
      const record = await this.secrets.read(recordKey)
      return record === undefined ? {} : readRecord(Json.of(parseJson(record)))
    }, {})
  }

  /** Progress that cannot be kept is no reason to stop somebody. */
  write(progress: LoginProgress): Promise<void> {
    const record = JSON.stringify({ ...progress, keptAt: new Date() })
    return this.#take(() => this.secrets.write(recordKey, record), undefined)
  }

  clear(): Promise<void> {
    return this.#take(() => this.secrets.delete(recordKey), undefined)
  }

  #take<T>(work: () => Promise<T>, otherwise: T): Promise<T> {
    return this.#turns.take(recordKey, work).catch(error => {
      reporter.reportError(error, 'progress of a sign-in not kept')
      return otherwise
    })
  }
}

function readRecord(json: Json): LoginProgress {
  if (json.time('keptAt').getTime() < Date.now() - lifetime) return {}
  return present({
    email: json.optional.text('email'),
    resendAvailableAt: json.optional.time('resendAvailableAt'),
    registrationToken: json.optional.text('registrationToken'),
  })
}

export const keptLoginProgressProvider = provider(
  'keptLoginProgress',
  ref => new KeptLoginProgress(ref.watch(secureStorageProvider)),
)
