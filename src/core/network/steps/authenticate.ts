import type { HttpRequest, Step } from '@/platform/http/http'

/** The access tokens of one account. */
export interface AccessTokens {
  /** Undefined while the account has no login here. */
  current(): Promise<string | undefined>
  /** Several calls at once share one refresh. Undefined when the service ended the session. */
  refresh(): Promise<string | undefined>
}

/** Signs requests with the member's token. A refused one is renewed once, and its request sent once more. */
export function authenticate(tokens: AccessTokens): Step {
  return async (request, next) => {
    const token = await tokens.current()
    if (!token) return next(request)
    const answer = await next(signed(request, token))
    const isLastWord = request.outlivesPage && request.repeatable === false
    if (answer.status !== 401 || isLastWord) return answer

    const stored = await tokens.current()
    // Another request may have been refused, and served, before this one.
    const renewed = stored && stored !== token ? stored : await tokens.refresh()
    if (!renewed) return answer
    return next({ ...signed(request, renewed), repeatable: false })
  }
}

const signed = (request: HttpRequest, token: string): HttpRequest => ({
  ...request,
  headers: { ...request.headers, authorization: `Bearer ${token}` },
})
