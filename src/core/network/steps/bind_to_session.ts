import { HttpFailure, type Step } from '@/platform/http/http'

export interface Lease {
  readonly isCurrent: boolean
}

/** Lets nothing out, and no answer in, once the sign-in that it belongs to has ended. */
export function bindToSession(lease: Lease): Step {
  return async (request, next) => {
    const check = () => {
      if (!lease.isCurrent)
        throw new HttpFailure('cancelled', request, { message: 'Request session changed' })
    }
    check()
    const answer = await next(request)
    check()
    return answer
  }
}
