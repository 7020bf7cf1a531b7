import { provider } from '../container/container'
import { after } from '../timers'
import { HttpFailure, type Send } from './http'

export type Fetch = (url: string, init: RequestInit) => Promise<Response>

/** The network. */
export const fetchProvider = provider<Fetch>('fetch', () => (url, init) => fetch(url, init))

/** Sends through the browser, and gives up when nothing is heard for `patience` milliseconds. */
export function fetchTransport(fetch: Fetch, patience: number): Send {
  return async request => {
    const { url, method, headers, body = null, signal, outlivesPage: keepalive = false } = request
    const cache = request.isFresh ? 'no-store' : 'default'
    const impatience = new AbortController()
    const watch = () => after(patience, () => impatience.abort())
    let stopWatching = watch()
    const heard = () => {
      stopWatching()
      stopWatching = watch()
    }
    try {
      const either = signal ? AbortSignal.any([signal, impatience.signal]) : impatience.signal
      const response = await fetch(url, { method, headers, body, signal: either, keepalive, cache })
      heard()
      const text = await readText(response, heard)
      return { request, status: response.status, headers: response.headers, text }
    } catch (cause) {
      const kind = signal?.aborted ? 'cancelled' : impatience.signal.aborted ? 'timeout' : 'connection'
      throw new HttpFailure(kind, request, { cause })
    } finally {
      stopWatching()
    }
  }
}

async function readText({ body }: Response, heard: () => void): Promise<string> {
  if (!body) return ''
  const reader = body.getReader()
  // A stream that decodes costs the first request 25 ms on a fast machine.
  const decoder = new TextDecoder()
  let text = ''
  for (let piece = await reader.read(); !piece.done; piece = await reader.read()) {
    heard()
    text += decoder.decode(piece.value, { stream: true })
  }
  return text + decoder.decode()
}
