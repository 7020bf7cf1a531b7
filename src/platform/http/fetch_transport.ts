/*
 * Sends requests through `fetch` and reads their answers piece by piece. `exchange` holds what
 * texts and files share: the timer, the two ways to abort and the naming of failures. Whoever
 * reads the body must call `heard` for each piece, since that starts the timer anew.
 */
import { provider } from '../container/container'
import { after } from '../time/timers'
import { type HttpAnswer, HttpFailure, type HttpRequest, type Send } from './http'

export type Fetch = (url: string, init: RequestInit) => Promise<Response>

/** The network. */
export const fetchProvider = provider<Fetch>('fetch', () => (url, init) => fetch(url, init))

/** Sends through the browser, and gives up when nothing is heard for `patience` milliseconds. */
export const fetchTransport =
  (fetch: Fetch, patience: number): Send =>
  request =>
    exchange(fetch, patience, request, async (response, heard) => {
      const text = await readText(response, heard)
      return { request, status: response.status, headers: response.headers, text }
    })

/** Loads a file, or what was answered in its place. Gives up when nothing is heard for `patience` milliseconds. */
export const fetchFile = (fetch: Fetch, patience: number, request: HttpRequest) =>
  exchange(fetch, patience, request, async (response, heard): Promise<Blob | HttpAnswer> => {
    const { ok, status, headers } = response
    // A refusal is an answer too, not a failure: its text comes back in place of the file.
    if (!ok) return { request, status, headers, text: await readText(response, heard) }
    const pieces: BlobPart[] = []
    for await (const piece of piecesOf(response, heard)) pieces.push(piece)
    return new Blob(pieces, { type: headers.get('content-type') ?? '' })
  })

async function exchange<T>(
  fetch: Fetch,
  patience: number,
  request: HttpRequest,
  read: (response: Response, heard: () => void) => Promise<T>,
): Promise<T> {
  const { url, method, headers, body = null, signal, outlivesPage: keepalive = false } = request
  const cache = request.isFresh ? 'no-store' : 'default'
  const impatience = new AbortController()
  // Limits the silence, not the whole time: a long download goes on as long as pieces keep coming.
  const watch = () => after(patience, () => impatience.abort())
  let stopWatching = watch()
  const heard = () => {
    stopWatching()
    stopWatching = watch()
  }
  try {
    const either = signal ? AbortSignal.any([signal, impatience.signal]) : impatience.signal
    const response = await fetch(url, { method, headers, body, signal: either, keepalive, cache })
    // The headers count as a sign of life, so the body gets the full patience again.
    heard()
    return await read(response, heard)
  } catch (cause) {
    // The caller's own abort comes first, even if the patience has run out as well. Whatever else
    // fails, also halfway through the body, counts as a broken connection.
    const kind = signal?.aborted ? 'cancelled' : impatience.signal.aborted ? 'timeout' : 'connection'
    throw new HttpFailure(kind, request, { cause })
  } finally {
    stopWatching()
  }
}

async function readText(response: Response, heard: () => void): Promise<string> {
  // A `TextDecoderStream` costs the first request 25 ms on a fast machine.
  const decoder = new TextDecoder()
  let text = ''
  // `stream` holds back a character that is cut between two pieces, such as the first of the two
  // bytes of "é".
  for await (const piece of piecesOf(response, heard)) text += decoder.decode(piece, { stream: true })
  // The last call gives out what the decoder still holds.
  return text + decoder.decode()
}

async function* piecesOf({ body }: Response, heard: () => void) {
  // An answer without a body, such as a 204, gives no pieces and so an empty text.
  if (!body) return
  const reader = body.getReader()
  for (let piece = await reader.read(); !piece.done; piece = await reader.read()) {
    heard()
    yield piece.value
  }
}
