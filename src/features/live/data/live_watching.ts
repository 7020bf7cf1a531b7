import { Events } from '@/core/events'
import { type RealtimeClient, realtimeClientProvider } from '@/core/realtime/realtime_client'
import { provider } from '@/platform/container/container'

/** Whether the service counts the member in, and how many watch. */
export type Registration = { readonly ok: true; readonly viewers: number } | { readonly ok: false }

interface Request {
  readonly answer: Promise<Registration | undefined>
  readonly hls: boolean
  isAnswered?: true
}

/**
 * Puts the member into the audience of streams, by the live line: with each new one, they must say it again. Who asks
 * for the same stream twice shares an answer.
 */
export class LiveWatching {
  /** The service was asked to count the member in, perhaps again: what happened there meanwhile was not heard. */
  readonly joined = new Events<string>()
  /** The streams whose audience the member belongs to, whatever becomes of the line. */
  readonly #places = new Set<string>()
  /** What was asked on the present line, by stream. */
  readonly #requests = new Map<string, Request>()
  /** Watched from a playlist; a stream stays so until it is left. */
  readonly #hls = new Set<string>()

  constructor(private readonly line: Pick<RealtimeClient, 'request' | 'emit' | 'isConnected'>) {}

  /** Whether the events of the stream arrive here by now. */
  hears(streamId: string) {
    return this.#requests.get(streamId)?.isAnswered ?? false
  }

  /** Undefined: nothing was heard in time, and the stream goes on without a count. */
  watch(streamId: string, { hls = false } = {}): Promise<Registration | undefined> {
    this.#places.add(streamId)
    if (hls) this.#hls.add(streamId)
    const isHls = this.#hls.has(streamId)
    const known = this.#requests.get(streamId)
    if (known?.hls === isHls) return known.answer
    const request: Request = { answer: this.#register(streamId, isHls), hls: isHls }
    this.#requests.set(streamId, request)
    const forget = () => {
      if (this.#requests.get(streamId) === request) this.#requests.delete(streamId)
    }
    request.answer.then(answer => {
      if (!known) this.joined.tell(streamId)
      if (answer?.ok) {
        request.isAnswered = true
        return
      }
      forget()
      // The stream is over, or not for this member.
      if (answer) this.#places.delete(streamId)
    }, forget)
    return request.answer
  }

  /** Tells a new line that the member watches, unless they have left the stream. */
  async watchAgain(streamId: string) {
    if (this.#places.has(streamId)) await this.watch(streamId)
  }

  unwatch(streamId: string) {
    this.#requests.delete(streamId)
    this.#hls.delete(streamId)
    // Also when no answer has come yet, or none in time: it may have been heard all the same.
    if (this.#places.delete(streamId)) this.line.emit('live:unwatch', { streamId })
  }

  /** The service has forgotten who watched what. */
  lineIsNew() {
    this.#requests.clear()
  }

  async #register(streamId: string, hls: boolean): Promise<Registration | undefined> {
    // Whoever opens a stream before there is a line registers when it comes.
    if (!this.line.isConnected) return undefined
    const mark = { streamId, playbackReports: true, ...(hls && { hls }) }
    const answer = await this.line.request('live:watch', mark).catch(() => undefined)
    if (!answer) return undefined
    return answer.raw.ok === true ? { ok: true, viewers: answer.integer('viewers') } : { ok: false }
  }
}

export const liveWatchingProvider = provider(
  'liveWatching',
  ref => {
    const line = ref.watch(realtimeClientProvider)
    const watching = new LiveWatching(line)
    ref.onDispose(line.connected.listen(() => watching.lineIsNew()))
    return watching
  },
  { keepAlive: true },
)
