import { ownErrandsProvider, sessionLeaseProvider } from '@/core/auth/session'
import { type JsonObject, present } from '@/core/json'
import type { ApiClient } from '@/core/network/api_client'
import { apiName } from '@/core/network/api_enum'
import { ApiException } from '@/core/network/api_exception'
import { bindToSession } from '@/core/network/steps/bind_to_session'
import { giveUpWhen } from '@/core/network/steps/give_up_when'
import { apiClientProvider, ownApiClientProvider } from '@/core/providers'
import { localStoreProvider } from '@/core/storage/account_stores'
import { provider } from '@/platform/container/container'
import { chain, type Send } from '@/platform/http/http'
import { uploadTransportProvider } from '@/platform/http/upload_transport'
import { type Lifecycle, lifecycleProvider } from '@/platform/lifecycle'
import { Turns } from '@/platform/turns'
import type { PreparedMedia } from '../domain/prepared_media'
import { UploadJournal } from './upload_journal'
import { type TransferOptions, UploadTransfer } from './upload_transfer'

interface UploadOptions extends TransferOptions {
  /** The name under which the account's store keeps the file: then its upload also goes on after a restart. */
  keptAs?: string
}

/** Sends photos and videos to the service. */
export class MediaUploads {
  readonly #turns = new Turns()

  constructor(
    private readonly api: ApiClient,
    private readonly storage: Send,
    private readonly journal: UploadJournal,
    private readonly lifecycle: Lifecycle,
  ) {}

  /**
   * Gives the id that the service knows the file by. However often it is called for a file, and whatever comes
   * between, there is one; and only what has not arrived yet is sent. It fails with an `ApiException` or, when the
   * phone cannot note down what it is doing, with `LocalStorageUnavailable`.
   */
  upload(media: PreparedMedia, { keptAs, ...options }: UploadOptions = {}): Promise<string> {
    const file = { content: media.file.content, keptAs }
    return this.#turns.take(keptAs ?? file.content, async () => {
      const { api, storage, lifecycle, journal } = this
      let entry = await journal.read(file)
      if (!entry) {
        entry = { requestId: crypto.randomUUID(), declaration: declarationOf(media) }
        await journal.write(file, entry)
      }
      const note = journal.write.bind(journal, file)
      try {
        return await new UploadTransfer({ api, storage, lifecycle, note }, media, entry, options).run()
      } catch (error) {
        if (options.signal?.aborted || isFinal(error)) await journal.forget(file)
        throw error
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

export const mediaUploadsProvider = provider(
  'mediaUploads',
  ref => {
    const closed = new AbortController()
    ref.onDispose(() => closed.abort())
    const storage = chain(
      [giveUpWhen(closed.signal), bindToSession(ref.watch(sessionLeaseProvider))],
      ref.watch(uploadTransportProvider),
    )
    const journal = new UploadJournal(ref.watch(localStoreProvider))
    void journal.tidy()
    return new MediaUploads(ref.watch(apiClientProvider), storage, journal, ref.watch(lifecycleProvider))
  },
  // An upload goes on after its screen has closed.
  { keepAlive: true },
)

/** For what the member publishes. */
export const ownMediaUploadsProvider = provider('ownMediaUploads', ref => {
  const journal = new UploadJournal(ref.watch(localStoreProvider))
  const storage = chain(
    [giveUpWhen(ref.watch(ownErrandsProvider).givenUp)],
    ref.watch(uploadTransportProvider),
  )
  return new MediaUploads(ref.watch(ownApiClientProvider), storage, journal, ref.watch(lifecycleProvider))
})
