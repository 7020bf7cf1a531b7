import { FormatError, type JsonObject, present } from '@/core/json'
import type { ApiClient } from '@/core/network/api_client'
import { apiName } from '@/core/network/api_enum'
import { ApiException } from '@/core/network/api_exception'
import { giveUpWhen } from '@/core/network/steps/give_up_when'
import { sentStoreProvider } from '@/core/outbox/outboxes'
import { accountApiClientProvider } from '@/core/providers'
import { family } from '@/platform/container/container'
import { chain, type Send } from '@/platform/http/http'
import { uploadTransportProvider } from '@/platform/http/upload_transport'
import { type Lifecycle, lifecycleProvider } from '@/platform/page/lifecycle'
import { Turns } from '@/platform/time/turns'
import type { PreparedMedia } from '../domain/prepared_media'
import { UploadJournal } from './upload_journal'
import { type TransferOptions, UploadTransfer } from './upload_transfer'

interface UploadOptions extends TransferOptions {
  /** The name under which the account's store keeps the file: then its upload also goes on after a restart. */
  keptAs?: string
  /** The service has said that it has the file no more: it goes there as a new one. */
  isLost?: boolean
}

/** Sends photos and videos to the service. */
export class MediaUploads {
  readonly #turns = new Turns()
  /** The ids of files that have just arrived. Each is given once more without a request; then the service is asked. */
  readonly #arrived = new WeakMap<Blob, string>()

  constructor(
    private readonly api: ApiClient,
    private readonly storage: Send,
    private readonly journal: UploadJournal,
    private readonly lifecycle: Lifecycle,
  ) {}

  /**
   * Gives the id that the service knows the file by. However often it is called for a file, and whatever comes
   * between, the service has it once; and only what is missing is sent. It fails with an `ApiException`.
   */
  upload(media: PreparedMedia, { keptAs, isLost, ...options }: UploadOptions = {}): Promise<string> {
    const file = { content: media.file.content, keptAs }
    // The store gives a kept file back as another object: both wait for one another by its name there.
    const inTurn = <T>(run: () => Promise<T>) =>
      this.#turns.take(file.content, () => (keptAs === undefined ? run() : this.#turns.take(keptAs, run)))
    const { api, storage, lifecycle, journal } = this
    const isKept = isLost ? Promise.resolve() : journal.keep(file)
    // A failure is thrown below, once it is this file's turn: until then it must not count as unhandled.
    isKept.catch(() => {})
    return inTurn(async () => {
      await isKept
      if (isLost) {
        this.#arrived.delete(file.content)
        await journal.forget(file)
      }
      const entry = (await journal.read(file)) ?? {
        requestId: crypto.randomUUID(),
        declaration: declarationOf(media),
      }
      await journal.write(file, entry)
      const arrived = this.#arrived.get(file.content)
      if (this.#arrived.delete(file.content) && arrived) return arrived
      const note = journal.write.bind(journal, file)
      try {
        const id = await new UploadTransfer({ api, storage, lifecycle, note }, media, entry, options).run()
        this.#arrived.set(file.content, id)
        return id
      } catch (error) {
        if (options.signal?.aborted || isFinal(error)) await journal.forget(file)
        throw error instanceof FormatError ? ApiException.ofFailure(error) : error
      }
    })
  }
}

const declarationOf = ({
  kind,
  file,
  sha256,
  thumbnail,
  blurhash,
  durationMs,
}: PreparedMedia): JsonObject => ({
  kind: apiName(kind),
  mimeType: file.content.type,
  sizeBytes: file.content.size,
  width: file.width,
  height: file.height,
  sha256,
  ...present({
    durationMs,
    blurhash,
    thumbnail: thumbnail && {
      sizeBytes: thumbnail.content.size,
      width: thumbnail.width,
      height: thumbnail.height,
    },
  }),
})

/** The service will not take this file, however often it is sent. */
const isFinal = (error: unknown) =>
  error instanceof ApiException && [400, 413, 415, 422].includes(error.statusCode ?? 0)

/** Uploads in the name of one account, whoever uses the phone meanwhile. */
export const mediaUploadsProvider = family('mediaUploads', (ref, userId: string) => {
  const closed = new AbortController()
  ref.onDispose(() => closed.abort())
  const storage = chain([giveUpWhen(closed.signal)], ref.watch(uploadTransportProvider))
  const journal = new UploadJournal(ref.watch(sentStoreProvider(userId)))
  void journal.tidy()
  return new MediaUploads(
    ref.watch(accountApiClientProvider(userId)),
    storage,
    journal,
    ref.watch(lifecycleProvider),
  )
})
