import type { AuthTokens } from '@/core/auth/login'
import { reporter } from '@/core/errors/reporter'
import { UserFacingError } from '@/core/errors/user_facing_error'
import type { Json } from '@/core/json'
import type { ApiClient } from '@/core/network/api_client'
import { publicApiClientProvider } from '@/core/network/api_clients'
import { path } from '@/core/network/api_path'
import { loginApiClientProvider } from '@/core/providers'
import { provider } from '@/platform/container/container'
import { type NewAccount, writeNewAccount } from '../domain/new_account'

/** The times of a code that was sent, in seconds from now. */
export interface CodeSent {
  readonly expiresIn: number
  /** When another code can be asked for. */
  readonly resendIn: number
}

export type VerifyResult =
  | { readonly status: 'authorized'; readonly tokens: AuthTokens }
  /** The address is confirmed and has no account yet. */
  | { readonly status: 'registrationRequired'; readonly registrationToken: string }

const platform = 'android'

/** What the service is asked to let somebody in, and to end a login. */
export class AuthRepository {
  constructor(
    private readonly signIn: ApiClient,
    private readonly open: ApiClient,
  ) {}

  sendCode(email: string): Promise<CodeSent> {
    return this.signIn.send('POST', path`/auth/code`, { body: { email }, read: readCodeSent })
  }

  /**
   * A code works once. The key follows from the code and the mail that brought it: sent again after its answer was
   * lost, also together with the page, it brings the same answer.
   */
  async verify(email: string, code: string, mailId: string | undefined): Promise<VerifyResult> {
    const body = { email, code, platform }
    const idempotencyKey = await digest(JSON.stringify({ ...body, mailId }))
    return this.signIn.send('POST', path`/auth/verify`, { body, idempotencyKey, read: readVerifyResult })
  }

  /**
   * The key follows from what is sent: the same form, sent again after its answer was lost or the page discarded,
   * does not find its own username taken.
   */
  async register(account: NewAccount, inviteCode: string, registrationToken: string): Promise<AuthTokens> {
    const body = { registrationToken, inviteCode, ...writeNewAccount(account), platform }
    const idempotencyKey = await digest(JSON.stringify(body))
    return this.signIn.send('POST', path`/auth/register`, { body, idempotencyKey, read: readAuthTokens })
  }

  /** The phone is signed out already, so the member hears of no failure. */
  async logout({ refreshToken }: AuthTokens): Promise<void> {
    try {
      await this.open.send('POST', path`/auth/logout`, { body: { refreshToken } })
    } catch (error) {
      if (!(error instanceof UserFacingError)) throw error
      reporter.recordMessage(`server session not ended: ${error}`)
    }
  }
}

export const authRepositoryProvider = provider(
  'authRepository',
  ref => new AuthRepository(ref.watch(loginApiClientProvider), ref.watch(publicApiClientProvider)),
)

export function readAuthTokens(json: Json): AuthTokens {
  return { accessToken: json.text('accessToken'), refreshToken: json.text('refreshToken') }
}

const readCodeSent = (json: Json): CodeSent => ({
  expiresIn: json.integer('expiresIn'),
  resendIn: json.integer('resendIn'),
})

function readVerifyResult(json: Json): VerifyResult {
  const status = json.enum('status', {
    authorized: 'authorized',
    registration_required: 'registrationRequired',
  })
  return status === 'authorized'
    ? { status, tokens: readAuthTokens(json) }
    : { status, registrationToken: json.text('registrationToken') }
}

async function digest(text: string): Promise<string> {
  const hash = await crypto.subtle.digest('SHA-256', new TextEncoder().encode(text))
  return Array.from(new Uint8Array(hash), byte => byte.toString(16).padStart(2, '0')).join('')
}
