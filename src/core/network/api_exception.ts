import { type HttpAnswer, HttpFailure } from '@/platform/http/http'
import { UserFacingError } from '../errors/user_facing_error'
import { FormatError, type Json, type JsonObject, present } from '../json'
import type { AppLocalizations } from '../l10n/localizations'
import { refusalBody } from './answer_body'
import { UnknownApiValue } from './api_enum'
import { apiErrorText } from './api_error_texts'

interface Refusal {
  statusCode?: number
  code?: string
  details?: JsonObject
  requestId?: string
  cause?: unknown
  wasRepeated?: boolean
}

/** The service refused a request, or did not answer it: then there is no status. */
export class ApiException extends UserFacingError {
  override readonly name = 'ApiException'
  readonly statusCode: number | undefined
  readonly code: string | undefined
  /** The whole body of the refusal. */
  readonly details: JsonObject
  readonly requestId: string | undefined
  /** An earlier attempt got no good answer either, and may have taken effect. */
  readonly wasRepeated: boolean

  constructor({ statusCode, code, details = {}, requestId, cause, wasRepeated = false }: Refusal) {
    const refusal = [statusCode ?? 'no answer', code].filter(fact => fact !== undefined).join(' ')
    const said = [details.message].flat().filter(line => typeof line === 'string')
    const reason = said.join('\n') || (cause instanceof Error ? cause.message : 'nothing said')
    super(`${refusal}, request ${requestId}: ${reason}`, { cause })
    this.statusCode = statusCode
    this.code = code
    this.details = details
    this.requestId = requestId
    this.wasRepeated = wasRepeated
  }

  static ofAnswer(answer: HttpAnswer): ApiException {
    const details = refusalBody(answer)
    return new ApiException(
      present({
        statusCode: answer.status,
        code: typeof details.code === 'string' ? details.code : undefined,
        details,
        requestId: answer.headers.get('x-request-id') ?? answer.request.headers['x-request-id'],
        wasRepeated: (answer.request.repeats ?? 0) > 0,
      }),
    )
  }

  /** Wraps whatever kept a request from being answered. */
  static ofFailure(cause: unknown): ApiException {
    if (cause instanceof ApiException) return cause
    const requestId = cause instanceof HttpFailure ? cause.request.headers['x-request-id'] : undefined
    return new ApiException(present({ requestId, cause }))
  }

  static fromJson(json: Json): ApiException {
    return new ApiException(
      present({
        statusCode: json.optional.integer('statusCode'),
        code: json.optional.text('code'),
        details: json.object('details').raw,
      }),
    )
  }

  /** The request was given up, by its caller or with its session. */
  get isCancelled(): boolean {
    return this.cause instanceof HttpFailure && this.cause.kind === 'cancelled'
  }

  /** Seconds until a new sign-in code can be asked for. */
  get resendIn(): number | undefined {
    const { resendIn } = this.details
    return Number.isSafeInteger(resendIn) ? (resendIn as number) : undefined
  }

  text(l10n: AppLocalizations): string {
    return apiErrorText(l10n, this)
  }

  toJSON() {
    const { statusCode, code, details } = this
    return { statusCode, code, details }
  }
}

/** There is no such thing, or none for this member. */
export const isMissing = (error: unknown): error is ApiException =>
  error instanceof ApiException && (error.statusCode === 404 || error.statusCode === 410)

/** The member has no business there any more. */
export const isClosed = (error: unknown): boolean =>
  isMissing(error) || (error instanceof ApiException && [401, 403].includes(error.statusCode ?? 0))

/** Without news, another question would get the same answer: a refusal, or one that this build can't read. */
export function isFinal(error: unknown): boolean {
  if (!(error instanceof ApiException))
    return error instanceof FormatError || error instanceof UnknownApiValue
  const { statusCode } = error
  return statusCode !== undefined && statusCode < 500 && ![408, 425, 429].includes(statusCode)
}

/**
 * For the end of something: what is not there any more has ended. An earlier attempt may have lost only its answer.
 */
export function unlessMissing(error: unknown): undefined {
  if (!isMissing(error)) throw error
}
