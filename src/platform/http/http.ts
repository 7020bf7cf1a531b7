/** One request on its way; steps pass on changed copies. */
export interface HttpRequest {
  readonly method: string
  readonly url: string
  readonly headers: Readonly<Record<string, string>>
  readonly body?: string | Blob
  readonly signal?: AbortSignal
  /** Hears how many bytes of the body have left so far, from a transport that knows. */
  readonly onSent?: (bytes: number) => void
  /** False: the sender itself decides about repeats. */
  readonly repeatable?: boolean
  /** Once this is aborted, the request is not repeated any more. */
  readonly lastRepeat?: AbortSignal
  /** Arrives also when the page closes right after it; its body is small. */
  readonly outlivesPage?: boolean
  /** Asks the server itself, whatever the browser keeps. */
  readonly isFresh?: boolean
  /** How often the request was repeated before. */
  readonly repeats?: number
}

/** What came back, whatever its status says. */
export interface HttpAnswer {
  readonly request: HttpRequest
  readonly status: number
  readonly headers: Headers
  readonly text: string
}

/** Gives the answer, or fails with an `HttpFailure` when none came. */
export type Send = (request: HttpRequest) => Promise<HttpAnswer>

/** Stands between the caller and the network: it may change, refuse, repeat or answer a request. */
export type Step = (request: HttpRequest, next: Send) => Promise<HttpAnswer>

/** The first step is the nearest to the caller. */
export function chain(steps: readonly Step[], transport: Send): Send {
  return steps.reduceRight<Send>((next, step) => request => step(request, next), transport)
}

/** No answer came. The request may have taken effect all the same. */
export class HttpFailure extends Error {
  override readonly name = 'HttpFailure'

  constructor(
    readonly kind: 'connection' | 'timeout' | 'cancelled',
    readonly request: HttpRequest,
    options: { message?: string; cause?: unknown } = {},
  ) {
    super(options.message ?? kind, { cause: options.cause })
  }
}
