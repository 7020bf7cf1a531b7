/*
 * Sends a request through an XMLHttpRequest and reports how much of its body has left. One timer
 * watches over it and starts anew with each progress of the upload. Load, error and abort each
 * settle the promise, and `onloadend` then cleans up after all three.
 */
import { provider } from '../container/container'
import { after } from '../time/timers'
import { HttpFailure, type Send } from './http'

/** A connection on which nothing moves for so long is dead. What a slow one still holds back counts as sent. */
export const uploadPatience = 60_000

/** For files: only an XMLHttpRequest tells how much of one has left. */
export const uploadTransportProvider = provider<Send>('uploadTransport', () => request => {
  const { method, url, headers, body, signal, onSent } = request
  return new Promise((resolve, reject) => {
    if (signal?.aborted) return reject(new HttpFailure('cancelled', request))
    const exchange = new XMLHttpRequest()
    // An abort looks the same whoever caused it, so the timer must set this before it aborts.
    let reason: HttpFailure['kind'] = 'cancelled'
    const cancel = () => exchange.abort()
    const watch = () =>
      after(uploadPatience, () => {
        reason = 'timeout'
        exchange.abort()
      })
    let stopWatching = watch()
    // Once the body has left, the server has the patience counted from the last progress to
    // answer.
    exchange.upload.onprogress = ({ loaded }) => {
      stopWatching()
      stopWatching = watch()
      onSent?.(loaded)
    }
    exchange.onload = () => {
      // Any status resolves, a 500 as well; only a missing answer rejects.
      const { status, responseText: text } = exchange
      resolve({ request, status, headers: headersOf(exchange), text })
    }
    exchange.onerror = () => reject(new HttpFailure('connection', request))
    exchange.onabort = () => reject(new HttpFailure(reason, request))
    exchange.onloadend = () => {
      stopWatching()
      signal?.removeEventListener('abort', cancel)
    }
    signal?.addEventListener('abort', cancel)
    exchange.open(method, url)
    for (const [name, value] of Object.entries(headers)) exchange.setRequestHeader(name, value)
    exchange.send(body)
  })
})

function headersOf(exchange: XMLHttpRequest): Headers {
  // The text ends with a line break, and the empty piece after it would be no valid pair.
  const lines = exchange.getAllResponseHeaders().split('\r\n').filter(Boolean)
  return new Headers(lines.map(line => line.split(': ', 2) as [string, string]))
}
