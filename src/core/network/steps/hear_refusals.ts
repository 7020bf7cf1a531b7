import type { HttpAnswer, Step } from '@/platform/http/http'

/** Tells of every refusal, for some mean more than the end of one request. */
export function hearRefusals(heard: (refusal: HttpAnswer) => void): Step {
  return async (request, next) => {
    const answer = await next(request)
    if (answer.status >= 400) heard(answer)
    return answer
  }
}
