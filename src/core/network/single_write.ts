import { ApiException } from './api_exception'

/**
 * Makes one thing at the service, however often it is sent. While nobody knows whether an attempt arrived, it is
 * repeated as it was, under its key.
 */
export class SingleWrite<Draft, Made> {
  #attempt: { readonly key: string; readonly draft: Draft } | undefined

  constructor(private readonly write: (draft: Draft, key: string) => Promise<Made>) {}

  /** What the service has made, or may have. */
  get sent(): Draft | undefined {
    return this.#attempt?.draft
  }

  /** Only the first draft counts, until the service has refused it or it is forgotten. */
  async send(draft: Draft): Promise<Made> {
    this.#attempt ??= { key: crypto.randomUUID(), draft }
    try {
      return await this.write(this.#attempt.draft, this.#attempt.key)
    } catch (error) {
      if (isRefusal(error)) this.forget()
      throw error
    }
  }

  forget() {
    this.#attempt = undefined
  }
}

const decisions = [400, 403, 404, 409, 422]

/** The service has looked at this very attempt, and made nothing of it: an expired token, say, tells nothing of that. */
const isRefusal = (error: unknown) =>
  error instanceof ApiException &&
  (error.code === 'media_processing' ||
    (decisions.includes(error.statusCode ?? 0) && error.code !== 'request_in_progress'))
