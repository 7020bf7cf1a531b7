export interface ErrorReporter {
  /** A failure that a developer should look at. `context` says in a few words what was being done. */
  reportError(error: unknown, context: string, options?: { fatal?: boolean }): void
  /** An expected event worth knowing when something fails after it. */
  recordMessage(message: string): void
  /** The member whom later reports concern, or nobody. */
  setIdentity(id?: string): void
  /**
   * Follows one attempt of a request, as in "GET /v1/posts/:id". Undefined when nobody keeps such traces.
   * `begun`: when the attempt began, if it is reported later.
   */
  traceRequest(name: string, requestId: string, begun?: Date): RequestTrace | undefined
}

export interface RequestTrace {
  /** To be sent along: they tie the service's records to this trace. */
  readonly headers: Readonly<Record<string, string>>
  /** With the answer's status, or with why none came. */
  end(outcome: number | 'cancelled' | 'timeout' | 'connection', ended?: Date): void
}

/* biome-ignore-start lint/suspicious/noConsole: this is where everybody else's reports come out. */
const debugReporter: ErrorReporter = {
  reportError: (error, context, { fatal = false } = {}) =>
    console.error(`${fatal ? 'FATAL' : 'error'}: ${context}:`, error),
  recordMessage: message => console.info(message),
  setIdentity() {},
  traceRequest: () => undefined,
}
/* biome-ignore-end lint/suspicious/noConsole: . */

let inForce = debugReporter

/** The one reporter of the process. Callers keep secrets out of contexts and messages. */
export const reporter: ErrorReporter = {
  reportError: (error, context, options) => inForce.reportError(error, context, options),
  recordMessage: message => inForce.recordMessage(message),
  setIdentity: id => inForce.setIdentity(id),
  traceRequest: (...request) => inForce.traceRequest(...request),
}

/** Gives the reporter that was in force before. */
export function replaceReporter(next: ErrorReporter): ErrorReporter {
  const last = inForce
  inForce = next
  return last
}
