import type { Step } from '@/platform/http/http'

/** Ends what is under way, and takes nothing new. What outlives the page outlives this, too. */
export function giveUpWhen(closed: AbortSignal): Step {
  return (request, next) => {
    const { signal, outlivesPage } = request
    if (outlivesPage) return next(request)
    return next({ ...request, signal: signal ? AbortSignal.any([closed, signal]) : closed })
  }
}
