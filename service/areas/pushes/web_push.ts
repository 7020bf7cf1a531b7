import { generateRequestDetails, generateVAPIDKeys } from 'web-push'
import type { PushData } from './pushes'

const day = 24 * 3600

/** Pushes of these kinds wake phones that sleep. */
const urgentKinds = ['message', 'call', 'call_over']

/** Reaches phones through the push server of their browser's maker, as Tavo's service does. */
export class WebPush {
  readonly #keys = generateVAPIDKeys()

  get key() {
    return this.#keys.publicKey
  }

  /** False: the subscription has ended. */
  readonly carry = async (token: string, data: PushData): Promise<boolean> => {
    const { alertExpiresAt } = data
    const left = alertExpiresAt ? Math.ceil((Date.parse(alertExpiresAt) - Date.now()) / 1000) : day
    const { endpoint, method, headers, body } = generateRequestDetails(
      JSON.parse(token),
      JSON.stringify(data),
      {
        vapidDetails: { subject: 'mailto:push@tavo.test', ...this.#keys },
        TTL: Math.max(0, left),
        urgency: urgentKinds.includes(data.kind!) ? 'high' : 'normal',
      },
    )
    const request = {
      method,
      headers: new Headers(headers as Record<string, string>),
      body: new Uint8Array(body!),
    }
    const answer = await fetch(endpoint, { ...request, signal: AbortSignal.timeout(10_000) }).catch(
      () => undefined,
    )
    return answer?.status !== 404 && answer?.status !== 410
  }
}
