import { FormatError, Json, parseJson, present } from '../json'

export interface AuthTokens {
  readonly accessToken: string
  readonly refreshToken: string
}

/** How a login is shown among the accounts kept on this phone. */
export interface AccountLabel {
  readonly name: string
  readonly avatarUrl?: string
}

export interface SavedAccount {
  readonly userId: string
  readonly label?: AccountLabel
}

export interface Login extends SavedAccount {
  readonly tokens: AuthTokens
}

export function loginOf(tokens: AuthTokens, label?: AccountLabel): Login {
  return present({ userId: jwtSubject(tokens.accessToken), tokens, label })
}

/** Whether the login still has these tokens. Each refresh token is good once, so it names the state of a login. */
export function isLoginOf(tokens: AuthTokens, login: Login | undefined): boolean {
  return login?.tokens.refreshToken === tokens.refreshToken
}

/** The account that an access token was given to. */
export function jwtSubject(token: string): string {
  const parts = token.split('.')
  if (parts.length !== 3) throw new FormatError('not a JWT')
  const subject = Json.of(parseJson(decode(parts[1]!)), 'JWT').text('sub')
  if (!subject) throw new FormatError('JWT.sub: expected account')
  return subject
}

function decode(base64url: string): string {
  try {
    const bytes = atob(base64url.replaceAll('-', '+').replaceAll('_', '/'))
    return new TextDecoder('utf-8', { fatal: true }).decode(
      Uint8Array.from(bytes, byte => byte.charCodeAt(0)),
    )
  } catch {
    throw new FormatError('not a JWT')
  }
}
