import type { Step } from '@/platform/http/http'

/** Ends what is under way, and takes nothing new. */
export function giveUpWhen(closed: AbortSignal): Step {
  return (request, next) => {
    const { signal } = request
    return next({ ...request, signal: signal ? AbortSignal.any([closed, signal]) : closed })
  }
}
