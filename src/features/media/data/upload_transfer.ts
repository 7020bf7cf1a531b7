import { Backoff } from '@/core/backoff'
import { type Json, present } from '@/core/json'
import type { ApiClient } from '@/core/network/api_client'
import { ApiException } from '@/core/network/api_exception'
import { path } from '@/core/network/api_path'
import type { Send } from '@/platform/http/http'
import { uploadPatience } from '@/platform/http/upload_transport'
import type { Lifecycle } from '@/platform/page/lifecycle'
import { wait } from '@/platform/time/timers'
import type { PreparedMedia } from '../domain/prepared_media'
import type { UploadEntry } from './upload_journal'
import { readUploadPlan, type UploadPlan, type UploadTarget } from './upload_plan'

const pauses = [1_000, 3_000, 8_000, 15_000, 30_000]
/** In milliseconds, without a single byte leaving. The first request on a dead line takes `uploadPatience` of it. */
const longestStandstill = 75_000
const processingPause = 1_000
const mostProcessingPauses = 20

export interface TransferOptions {
  /** Hears the fraction of the bytes that have left. */
  onProgress?: (fraction: number) => void
  /** Gives the upload up for good. */
  signal?: AbortSignal
}

interface Surroundings {
  readonly api: ApiClient
  /** The way to the storage: without the member's token. */
  readonly storage: Send
  readonly lifecycle: Lifecycle
  /** Keeps the entry before anything follows from it. */
  readonly note: (entry: UploadEntry) => Promise<void>
}

/** One photo or video on its way. After every interruption the service says what is still missing. */
export class UploadTransfer {
  readonly #total: number
  readonly #backoff = new Backoff(pauses)
  #thumbnailArrived = false
  /** In a row, without anything new arriving between them. */
  #failures = 0
  #furthest = 0
  /** Since when nothing has moved, and how long members have waited for that before this round. */
  #movedAt = performance.now()
  #stood = 0

  constructor(
    private readonly surroundings: Surroundings,
    private readonly media: PreparedMedia,
    private entry: UploadEntry,
    private readonly options: TransferOptions,
  ) {
    this.#total = media.file.content.size + (media.thumbnail?.content.size ?? 0)
  }

  /** Gives the id that the service knows the file by. */
  async run(): Promise<string> {
    const { signal } = this.options
    const { lifecycle } = this.surroundings
    const hurry = () => this.#backoff.hurry()
    const stopListening = lifecycle.listen(() => lifecycle.online && hurry())
    signal?.addEventListener('abort', hurry)
    try {
      for (;;) {
        try {
          const [mediaId, plan] = await this.#open()
          if (plan) await this.#sendFiles(plan)
          await this.#complete(mediaId)
          return mediaId
        } catch (error) {
          // Before the service knows of the file nothing is lost by telling the member at once.
          const hasBegun = this.entry.mediaId !== undefined
          if (!hasBegun || !isPassing(error) || this.#isStuck()) throw error
        }
        await this.#backoff.pause()
      }
    } finally {
      stopListening()
      signal?.removeEventListener('abort', hurry)
    }
  }

  #isStuck() {
    const now = performance.now()
    // A request ends after `uploadPatience` without a byte. If it took longer, the phone slept, and nobody waited.
    this.#stood += Math.min(now - this.#movedAt, uploadPatience)
    this.#movedAt = now
    return ++this.#failures > pauses.length || this.#stood > longestStandstill
  }

  /** Asks the service what is still missing. Without a plan, it has all bytes. */
  async #open(): Promise<[mediaId: string, plan?: UploadPlan]> {
    const { api } = this.surroundings
    const { mediaId } = this.entry
    if (mediaId !== undefined) {
      try {
        // The client need not repeat this: the next round of the transfer does.
        const options = { ...this.#request, retry: false }
        const plan = await api.getObject(path`/media/${mediaId}/upload`, readUploadPlan, options)
        return [mediaId, plan]
      } catch (error) {
        if (!(error instanceof ApiException)) throw error
        if (error.code === 'media_ready') return [mediaId]
        if (error.statusCode !== 404) throw error
        const { declaration } = this.entry
        await this.#note({ requestId: crypto.randomUUID(), declaration })
      }
    }
    const { declaration, requestId } = this.entry
    const declared = await api.send('POST', path`/media/uploads`, {
      ...this.#request,
      body: declaration,
      idempotencyKey: requestId,
      read: (json: Json) => ({ mediaId: json.text('mediaId'), plan: readUploadPlan(json) }),
    })
    await this.#note({ ...this.entry, mediaId: declared.mediaId })
    return [declared.mediaId, declared.plan]
  }

  async #note(entry: UploadEntry) {
    await this.surroundings.note(entry)
    this.entry = entry
  }

  async #sendFiles({ upload, thumbnailUpload }: UploadPlan) {
    const { file, thumbnail } = this.media
    if (thumbnail && thumbnailUpload && !this.#thumbnailArrived) {
      await this.#sendFile(thumbnailUpload, thumbnail.content, 0)
      this.#thumbnailArrived = true
    }
    await this.#sendFile(upload, file.content, thumbnail?.content.size ?? 0)
  }

  async #sendFile(target: UploadTarget, content: Blob, before: number) {
    if (!('parts' in target)) return this.#put(target.url, target.headers, content, before)
    const { parts, partSizeBytes } = target
    for (const { number, done, url } of parts) {
      const part = content.slice((number - 1) * partSizeBytes, number * partSizeBytes)
      if (!done) await this.#put(url, {}, part, before)
      before += part.size
      this.#report(before)
    }
  }

  async #put(url: string, headers: Readonly<Record<string, string>>, body: Blob, before: number) {
    const answer = await this.surroundings
      .storage({
        ...this.#request,
        method: 'PUT',
        url,
        headers,
        body,
        onSent: bytes => this.#report(before + bytes),
      })
      .catch(failure => {
        throw ApiException.ofFailure(failure)
      })
    // The address has expired. That is no refusal of the member, and the next plan has another one.
    if (answer.status === 403) throw new ApiException({ cause: ApiException.ofAnswer(answer) })
    if (answer.status < 200 || answer.status > 299) throw ApiException.ofAnswer(answer)
    if (before + body.size <= this.#furthest) return
    this.#furthest = before + body.size
    this.#failures = 0
    this.#backoff.succeeded()
  }

  async #complete(mediaId: string) {
    for (let pauses = 0; ; pauses++) {
      try {
        const options = { ...this.#request, retry: false }
        return await this.surroundings.api.send('POST', path`/media/${mediaId}/complete`, options)
      } catch (error) {
        if (!isProcessing(error) || pauses === mostProcessingPauses) throw error
      }
      await wait(processingPause)
    }
  }

  #report(bytes: number) {
    this.#movedAt = performance.now()
    this.#stood = 0
    this.options.onProgress?.(bytes / this.#total)
  }

  get #request() {
    return present({ signal: this.options.signal })
  }
}

const isProcessing = (error: unknown) => error instanceof ApiException && error.code === 'media_processing'

function isPassing(error: unknown): boolean {
  if (!(error instanceof ApiException) || isProcessing(error)) return false
  return error.statusCode === undefined ? !error.isCancelled : error.statusCode >= 500
}
