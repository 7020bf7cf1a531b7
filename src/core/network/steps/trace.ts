/*
 * Wraps one attempt at a request in a trace and hands its answer or failure on unchanged. Answers
 * from 500 up, and failures other than cancellations, are reported as a `FailedAttempt`, which
 * takes its tags and trace id from the request held by the outcome. An answer below 300 that
 * needed repeats leaves only a message.
 */
import { type HttpAnswer, HttpFailure, type Step } from '@/platform/http/http'
import { withoutNames } from '../../errors/nameless_path'
import { reporter } from '../../errors/reporter'
import { present } from '../../json'
import { refusalBody } from '../answer_body'

const uuid = /[0-9a-f]{8}(-[0-9a-f]{4}){3}-[0-9a-f]{12}/gi

/** Ties the service's records of a request to ours, and reports failures that only the service can mend. */
export const trace: Step = async (request, next) => {
  const { method, url, headers, repeats = 0 } = request
  // The query is left out and each UUID becomes `:id`, so that the same call for different things
  // shares one name.
  const name = `${method} ${withoutNames(new URL(url).pathname.replace(uuid, ':id'))}`
  const requestId = headers['x-request-id'] ?? ''
  const trace = reporter.traceRequest(name, requestId)
  if (!trace) return next(request)

  const fail = (outcome: HttpAnswer | HttpFailure) =>
    reporter.reportError(new FailedAttempt(name, outcome), 'request to the service')
  try {
    // The trace's headers come last, so they win over earlier ones of the same name.
    const answer = await next({ ...request, headers: { ...headers, ...trace.headers } })
    trace.end(answer.status)
    if (answer.status >= 500) fail(answer)
    else if (answer.status < 300 && repeats > 0)
      reporter.recordMessage(`HTTP request recovered after retry: ${name}, repeats ${repeats}, ${requestId}`)
    return answer
  } catch (failure) {
    if (failure instanceof HttpFailure) {
      trace.end(failure.kind)
      if (failure.kind !== 'cancelled') fail(failure)
    }
    throw failure
  }
}

/** One attempt at a request failed; the next may have succeeded. */
export class FailedAttempt extends Error {
  override readonly name = 'FailedAttempt'
  readonly tags: Record<string, string>
  /** The attempt's own trace: its id, the span's id, and whether it was drawn. */
  readonly trace: string | undefined

  constructor(request: string, outcome: HttpAnswer | HttpFailure) {
    const answer = outcome instanceof HttpFailure ? undefined : outcome
    const kind = outcome instanceof HttpFailure ? outcome.kind : 'answer'
    // Ends with the status, such as 503, or with the failure's kind when no answer came.
    super(`${request}: ${answer?.status ?? kind}`)
    const { headers, repeats = 0, repeatable = true } = outcome.request
    this.trace = headers['sentry-trace']
    // Without an answer there is no body to read, so both stay undefined. The code becomes a tag
    // only as 1 to 80 lowercase letters or underscores.
    const { code, mediaId } = answer ? refusalBody(answer) : {}
    const isAboutMedia = code === 'media_processing' || code === 'media_rejected'
    this.tags = present({
      request_id: headers['x-request-id'],
      request_outcome: 'attempt_failed',
      failure_type: kind,
      http_status: answer && String(answer.status),
      api_code: typeof code === 'string' && /^[a-z_]{1,80}$/.test(code) ? code : undefined,
      media_id: isAboutMedia && typeof mediaId === 'string' ? mediaId : undefined,
      retry_attempt: String(repeats),
      retry_mode: repeatable ? 'automatic' : 'caller',
    })
  }
}
