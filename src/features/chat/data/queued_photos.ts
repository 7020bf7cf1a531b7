import { type Json, type JsonObject, present } from '@/core/json'
import type { LocalStore } from '@/core/storage/local_store'
import type { LocalFile, PreparedMedia } from '@/features/media/domain/prepared_media'
import type { OutgoingMessage } from '../domain/outgoing_message'

const prefix = 'chat-photo-'

/** Under this name the account's store keeps the photo of a message. */
export const photoFileOf = (clientMessageId: string, part: 'image' | 'thumb' = 'image') =>
  `${prefix}${clientMessageId}-${part}.webp`

/** The photos of messages that wait: each is kept as long as its message. */
export class QueuedPhotos {
  /** By the ids of their messages. */
  readonly #kept = new Set<string>()

  constructor(private readonly store: LocalStore) {}

  /** Before its message is stored. */
  async keep({ clientMessageId: id, localPhoto }: OutgoingMessage) {
    if (!localPhoto || this.#kept.has(id)) return
    await this.store.keepFile(photoFileOf(id), localPhoto.file.content)
    if (localPhoto.thumbnail)
      await this.store.keepFile(photoFileOf(id, 'thumb'), localPhoto.thumbnail.content)
    this.#kept.add(id)
  }

  /** Undefined when the files are gone. */
  async open(id: string, json: Json): Promise<PreparedMedia | undefined> {
    const open = async (part: 'image' | 'thumb', size: Json): Promise<LocalFile | undefined> => {
      const content = await this.store.keptFile(photoFileOf(id, part))
      return content && { content, width: size.integer('width'), height: size.integer('height') }
    }
    const file = await open('image', json.object('file'))
    const small = json.optional.object('thumbnail')
    const thumbnail = small && (await open('thumb', small))
    if (!file || (small && !thumbnail)) return undefined
    this.#kept.add(id)
    const { sha256, blurhash } = { sha256: json.text('sha256'), blurhash: json.optional.text('blurhash') }
    return present({ kind: 'image' as const, file, thumbnail, sha256, blurhash })
  }

  /** After the queue was stored without their messages. */
  async keepOnly(ids: ReadonlySet<string>) {
    for (const id of [...this.#kept].filter(each => !ids.has(each))) {
      this.#kept.delete(id)
      for (const part of ['image', 'thumb'] as const) await this.store.deleteKeptFile(photoFileOf(id, part))
    }
  }

  /** What an interrupted start or end has left behind. */
  async tidy() {
    const used = [...this.#kept].flatMap(id => [photoFileOf(id), photoFileOf(id, 'thumb')])
    for (const name of await this.store.keptFiles(prefix))
      if (!used.includes(name)) await this.store.deleteKeptFile(name)
  }
}

export const writePhoto = ({ file, thumbnail, sha256, blurhash }: PreparedMedia): JsonObject => {
  const sizeOf = ({ width, height }: LocalFile) => ({ width, height })
  return present({ file: sizeOf(file), thumbnail: thumbnail && sizeOf(thumbnail), sha256, blurhash })
}
