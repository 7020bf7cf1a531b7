import { type Json, type JsonObject, present } from '@/core/json'
import type { LocalStore } from '@/core/storage/local_store'
import type { LocalFile, PreparedMedia } from '@/features/media/domain/prepared_media'
import type { OutgoingMessage } from '../domain/outgoing_message'

const prefix = 'chat-photo-'

/** Under this name the account's store keeps the photo of a message. */
export const photoFileOf = (clientMessageId: string, part: 'image' | 'thumb' = 'image') =>
  `${prefix}${clientMessageId}-${part}.webp`

const pickedFileOf = (clientMessageId: string) => `${prefix}${clientMessageId}-picked`

function filesOf({ clientMessageId: id, pickedPhoto, localPhoto }: OutgoingMessage) {
  const files: [name: string, content: Blob | undefined][] = [
    [pickedFileOf(id), pickedPhoto],
    [photoFileOf(id), localPhoto?.file.content],
    [photoFileOf(id, 'thumb'), localPhoto?.thumbnail?.content],
  ]
  return files.flatMap(([name, content]) => (content ? [{ name, content }] : []))
}

/** The photos of messages that wait: each is kept as long as its message needs it. */
export class QueuedPhotos {
  /** Their files, by name. */
  readonly #kept = new Set<string>()

  constructor(private readonly store: LocalStore) {}

  /** Before its message is stored. */
  async keep(message: OutgoingMessage) {
    for (const { name, content } of filesOf(message)) {
      if (this.#kept.has(name)) continue
      await this.store.keepFile(name, content)
      this.#kept.add(name)
    }
  }

  /** Undefined when the file is gone. */
  openPicked(id: string): Promise<Blob | undefined> {
    return this.#open(pickedFileOf(id))
  }

  /** Undefined when the files are gone. */
  async open(id: string, json: Json): Promise<PreparedMedia | undefined> {
    const open = async (part: 'image' | 'thumb', size: Json): Promise<LocalFile | undefined> => {
      const content = await this.#open(photoFileOf(id, part))
      return content && { content, width: size.integer('width'), height: size.integer('height') }
    }
    const file = await open('image', json.object('file'))
    const small = json.optional.object('thumbnail')
    const thumbnail = small && (await open('thumb', small))
    if (!file || (small && !thumbnail)) return undefined
    const { sha256, blurhash } = { sha256: json.text('sha256'), blurhash: json.optional.text('blurhash') }
    return present({ kind: 'image' as const, file, thumbnail, sha256, blurhash })
  }

  /** After the queue was stored as it is now. */
  async keepOnly(messages: readonly OutgoingMessage[]) {
    const needed = new Set(messages.flatMap(filesOf).map(({ name }) => name))
    for (const name of [...this.#kept].filter(each => !needed.has(each))) {
      this.#kept.delete(name)
      await this.store.deleteKeptFile(name)
    }
  }

  /** What an interrupted start or end has left behind. */
  async tidy() {
    for (const name of await this.store.keptFiles(prefix))
      if (!this.#kept.has(name)) await this.store.deleteKeptFile(name)
  }

  async #open(name: string) {
    const content = await this.store.keptFile(name)
    if (content) this.#kept.add(name)
    return content
  }
}

export const writePhoto = ({ file, thumbnail, sha256, blurhash }: PreparedMedia): JsonObject => {
  const sizeOf = ({ width, height }: LocalFile) => ({ width, height })
  return present({ file: sizeOf(file), thumbnail: thumbnail && sizeOf(thumbnail), sha256, blurhash })
}
