import type { SecureStorage } from '@/platform/files/secure_storage'
import { replaceReporter } from '../errors/reporter'
import { type AuthTokens, type Login, loginOf } from './login'
import { TokenStorage } from './token_storage'

/** The pair of tokens that an account has after so many refreshes. */
export function tokensOf(userId: string, refreshes = 0): AuthTokens {
  const claims = btoa(JSON.stringify({ sub: userId })).replaceAll('=', '')
  return { accessToken: `head.${claims}.${refreshes}`, refreshToken: `${userId} ${refreshes}` }
}

export function loginFor(userId: string, name?: string): Login {
  return loginOf(tokensOf(userId), name === undefined ? undefined : { name })
}

export class MemorySecrets implements SecureStorage {
  readonly records = new Map<string, string>()
  /** What every operation fails with. */
  problem: Error | undefined

  constructor(record?: string) {
    if (record !== undefined) this.records.set('auth.tokens', record)
  }

  /** The logins as they are stored. */
  get stored(): unknown {
    const record = this.records.get('auth.tokens')
    return record && JSON.parse(record)
  }

  read = (key: string) => this.#answer(() => this.records.get(key))
  write = (key: string, text: string) => this.#answer(() => void this.records.set(key, text))
  delete = (key: string) => this.#answer(() => void this.records.delete(key))
  seal = (name: string, content: Blob) => this.#answer(() => new Blob([`${name}:`, content], content))
  unseal = (name: string, sealed: Blob) =>
    this.#answer(() => sealed.slice(new TextEncoder().encode(`${name}:`).length, sealed.size, sealed.type))

  async #answer<T>(run: () => T): Promise<T> {
    await undefined
    if (this.problem) throw this.problem
    return run()
  }
}

/** The logins of a phone, on which these accounts have left something. */
export const storageOn = (secrets: SecureStorage, ...accounts: string[]) =>
  new TokenStorage(secrets, async () => accounts)

/**
 * Of a phone on which these accounts signed in one after the other: the last is active, the others are kept.
 * An undefined last one means that the member went away to sign in to another account.
 */
export async function secretsOf(...accounts: (string | undefined)[]): Promise<MemorySecrets> {
  const secrets = new MemorySecrets()
  const storage = storageOn(secrets)
  for (const account of accounts) {
    await storage.switchLogin(undefined, undefined, { isCurrent: true })
    if (account) await storage.storeLogin(loginFor(account), { isCurrent: true })
  }
  return secrets
}

/** Everything that is reported from now on. */
export function collectReports(): string[] {
  const reports: string[] = []
  replaceReporter({
    reportError: (error, context) => reports.push(`${context}: ${error}`),
    recordMessage: message => reports.push(message),
    setIdentity() {},
    traceRequest: () => undefined,
  })
  return reports
}
