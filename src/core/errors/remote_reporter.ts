import {
  addBreadcrumb,
  breadcrumbsIntegration,
  captureException,
  type Event,
  eventFiltersIntegration,
  getSpanStatusFromHttpCode,
  getTraceData,
  httpContextIntegration,
  init,
  linkedErrorsIntegration,
  setUser,
  startInactiveSpan,
  startNewTrace,
} from '@sentry/browser'
import { present } from '../json'
import { ApiException } from '../network/api_exception'
import { FailedAttempt } from '../network/steps/trace'
import type { ErrorReporter, RequestTrace } from './reporter'
import { scrubBreadcrumb, scrubEvent } from './scrub'

/** Reports to the service behind `address`. It is loaded only by builds that have one. */
export function remoteReporter(address: string, release: string): ErrorReporter {
  init({
    dsn: address,
    release,
    // Named one by one: those that come by default also note clicks, texts and what is written to the console, and
    // drop a failure that equals the one before, such as the next attempt of the same request.
    defaultIntegrations: false,
    integrations: [
      eventFiltersIntegration(),
      linkedErrorsIntegration(),
      httpContextIntegration(),
      breadcrumbsIntegration({ dom: false, history: false, sentry: false }),
    ],
    dataCollection: {
      userInfo: false,
      cookies: false,
      httpHeaders: false,
      httpBodies: [],
      urlQueryParams: false,
    },
    traceLifecycle: 'static',
    tracesSampleRate: 0.05,
    beforeSend: scrubEvent,
    beforeSendTransaction: scrubEvent,
    beforeBreadcrumb: scrubBreadcrumb,
  })
  return {
    reportError: (error, context, { fatal = false } = {}) =>
      void captureException(error, {
        level: fatal ? 'fatal' : 'error',
        tags: { reason: context, ...tagsOf(error) },
        contexts: contextsOf(error),
      }),
    recordMessage: message => addBreadcrumb({ message, category: 'app', level: 'info' }),
    setIdentity: id => setUser(id === undefined ? null : { id }),
    traceRequest,
  }
}

function tagsOf(error: unknown): Record<string, string> {
  if (error instanceof FailedAttempt) return error.tags
  if (!(error instanceof ApiException)) return {}
  const { requestId, statusCode, code, details } = error
  return present({
    request_id: requestId,
    http_status: statusCode?.toString(),
    api_code: code,
    ...(code === 'media_rejected' && { media_id: `${details.mediaId}`, media_problem: `${details.problem}` }),
  })
}

function contextsOf(error: unknown): NonNullable<Event['contexts']> {
  if (error instanceof FailedAttempt) {
    const [trace_id, span_id] = error.trace?.split('-') ?? []
    return trace_id && span_id ? { trace: { trace_id, span_id, op: 'http.client' } } : {}
  }
  if (!(error instanceof ApiException) || error.code !== 'media_rejected') return {}
  const { mediaId: id, problem, reason, measurements } = error.details
  return { media: { id, problem, reason, measurements } }
}

function traceRequest(name: string, requestId: string, begun = new Date()): RequestTrace {
  // In a trace of its own, each request is drawn for itself, not together with all others of this visit.
  const span = startNewTrace(() =>
    startInactiveSpan({
      name,
      op: 'http.client',
      attributes: { request_id: requestId },
      startTime: begun,
    }),
  )
  return {
    headers: present(getTraceData({ span })),
    end(outcome, ended) {
      if (typeof outcome === 'number') span.setAttribute('http.response.status_code', outcome)
      span.setStatus(typeof outcome === 'number' ? getSpanStatusFromHttpCode(outcome) : failures[outcome])
      span.end(ended)
    },
  }
}

const failures = {
  cancelled: { code: 2, message: 'cancelled' },
  timeout: { code: 2, message: 'deadline_exceeded' },
  connection: { code: 2, message: 'internal_error' },
} as const
