import type { HttpAnswer, HttpRequest, Step } from '@/platform/http/http'

/** Sees every attempt to reach the service: for traces and reports of failures. */
export type RequestObserver = (request: HttpRequest) => {
  /** For the service, to continue the trace. */
  readonly headers: Readonly<Record<string, string>>
  /** The answer, or why none came. */
  ended(outcome: HttpAnswer | unknown): void
}

let observer: RequestObserver | undefined

/** The start-up gives one when the build has an address to report to. */
export function observeRequests(next: RequestObserver): void {
  observer = next
}

export const observe: Step = async (request, next) => {
  if (!observer) return next(request)
  const { headers, ended } = observer(request)
  const attempt = next({ ...request, headers: { ...request.headers, ...headers } })
  attempt.then(ended, ended)
  return attempt
}
