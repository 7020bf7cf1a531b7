import type { Step } from '@/platform/http/http'
import { appVersion } from '../../config/app_build'

/** Says who asks and in which language, and names the request: its repeats keep both names. */
export function introduce(language: () => string): Step {
  return (request, next) => {
    const writes = request.method === 'POST' || request.method === 'PATCH'
    return next({
      ...request,
      headers: {
        'x-request-id': crypto.randomUUID(),
        ...(writes && { 'idempotency-key': crypto.randomUUID() }),
        ...request.headers,
        'X-App-Platform': 'android',
        'X-App-Version': appVersion,
        'X-Tavo-Live-Backgrounds': '2',
        'accept-language': language(),
      },
    })
  }
}
