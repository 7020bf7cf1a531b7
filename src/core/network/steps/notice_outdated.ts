import type { Step } from '@/platform/http/http'

/** The service no longer speaks with this version of the app. */
export function noticeOutdated(markOutdated: () => void): Step {
  return async (request, next) => {
    const answer = await next(request)
    if (answer.status === 426) markOutdated()
    return answer
  }
}
