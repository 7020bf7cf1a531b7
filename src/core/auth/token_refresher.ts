import { family } from '@/platform/container/container'
import { exclusively } from '@/platform/page/locks'
import { reporter } from '../errors/reporter'
import type { UserFacingError } from '../errors/user_facing_error'
import type { Json } from '../json'
import type { ApiClient } from '../network/api_client'
import { publicApiClientProvider } from '../network/api_clients'
import { ApiException } from '../network/api_exception'
import { path } from '../network/api_path'
import type { AccessTokens } from '../network/steps/authenticate'
import { type AuthTokens, isLoginOf, jwtSubject } from './login'
import { sessionProvider } from './session'
import { type TokenStorage, tokenStorageProvider } from './token_storage'

/** Gives the access token of an account, and trades its refresh token for a new pair: never one token twice. */
class TokenRefresher implements AccessTokens {
  #running?: { readonly spent: string; readonly tokens: Promise<string | undefined> } | undefined

  constructor(
    private readonly api: ApiClient,
    private readonly storage: TokenStorage,
    private readonly userId: string,
    private readonly endSession: (reason?: UserFacingError) => void,
  ) {}

  async current(): Promise<string | undefined> {
    return (await this.storage.readLogin(this.userId))?.tokens.accessToken
  }

  /** Undefined when there is nobody to refresh for any more, also because the service refused. */
  async refresh(): Promise<string | undefined> {
    const login = await this.storage.readLogin(this.userId)
    if (!login) return undefined
    const spent = login.tokens.refreshToken
    if (this.#running?.spent !== spent) {
      const tokens = exclusively(`auth.refresh ${this.userId}`, () => this.#run(login.tokens)).finally(() => {
        if (this.#running?.tokens === tokens) this.#running = undefined
      })
      this.#running = { spent, tokens }
    }
    return this.#running.tokens
  }

  async #run(spent: AuthTokens): Promise<string | undefined> {
    // Another window may have refreshed the tokens first.
    if (isLoginOf(spent, await this.storage.rereadLogin(this.userId))) await this.#exchange(spent)
    return this.current()
  }

  async #exchange(spent: AuthTokens) {
    const { refreshToken } = spent
    try {
      const tokens = await this.api.send('POST', path`/auth/refresh`, {
        body: { refreshToken },
        idempotencyKey: await keyOf(refreshToken),
        read: readTokens,
      })
      if (!(await this.storage.replaceTokens(spent, tokens))) await this.#endAtService(tokens)
    } catch (error) {
      const status = error instanceof ApiException ? error.statusCode : undefined
      // Anything else passes: no network, a busy service, the login page of a hotel's network.
      if (status !== 401 && status !== 403) throw error
      // The member may have left, or gone to another account, before the refusal came.
      if (!isLoginOf(spent, await this.storage.readActive())) return
      this.endSession(status === 403 ? (error as ApiException) : undefined)
      await this.storage.clearIfActive(spent)
    }
  }

  /** Ends a login whose member signed out while the service made these tokens: nobody else would ever end it. */
  async #endAtService({ refreshToken }: AuthTokens) {
    await this.api.send('POST', path`/auth/logout`, { body: { refreshToken } }).catch(error => {
      reporter.recordMessage(`server session not ended: ${error}`)
    })
  }
}

/** The tokens of one account, whoever uses the phone, for as long as the login is kept here. */
export const accountTokensProvider = family<string, AccessTokens>(
  'accountTokens',
  (ref, userId) =>
    new TokenRefresher(ref.watch(publicApiClientProvider), ref.watch(tokenStorageProvider), userId, reason =>
      ref.read(sessionProvider.controller).end(reason),
    ),
)

/**
 * The same for every attempt with this token, also after a reload: when an answer was lost, the service gives it
 * again instead of refusing a spent token.
 */
async function keyOf(refreshToken: string): Promise<string> {
  const digest = await crypto.subtle.digest('SHA-256', new TextEncoder().encode(refreshToken))
  const hex = Array.from(new Uint8Array(digest), byte => byte.toString(16).padStart(2, '0')).join('')
  return hex.replace(/^(.{8})(.{4})(.{4})(.{4})(.{12}).*/, '$1-$2-$3-$4-$5')
}

function readTokens(json: Json): AuthTokens {
  const tokens = { accessToken: json.text('accessToken'), refreshToken: json.text('refreshToken') }
  jwtSubject(tokens.accessToken)
  return tokens
}
