import type { HttpRequest, Step } from '@/platform/http/http'

export interface AccessToken {
  readonly text: string
  readonly userId: string
}

export interface AccessTokens {
  /** Undefined while nobody is signed in. */
  current(): Promise<AccessToken | undefined>
  /** Several calls at once share one refresh. Undefined when the service ended the session. */
  refresh(): Promise<AccessToken | undefined>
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
    const renewed = stored && stored.text !== token.text ? stored : await tokens.refresh()
    if (renewed?.userId !== token.userId) return answer
    return next({ ...signed(request, renewed), repeatable: false })
  }
}

const signed = (request: HttpRequest, token: AccessToken): HttpRequest => ({
  ...request,
  headers: { ...request.headers, authorization: `Bearer ${token.text}` },
})
