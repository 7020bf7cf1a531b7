import { reporter } from '@/core/errors/reporter'
import { FormatError, isJsonObject, Json, type JsonObject } from '@/core/json'
import { ApiException } from '@/core/network/api_exception'
import type { LocalStore } from '@/core/storage/local_store'
import { FileError } from '@/platform/files/database'
import { type OutgoingMessage, readOutgoingMessage, writeOutgoingMessage } from '../domain/outgoing_message'
import { QueuedPhotos, writePhoto } from './queued_photos'

const key = 'durable:chat.outbox'
/** What has been written and is on its way into the journal. */
const noteKey = 'chat.outbox'
/** Where older versions of the app kept the same. */
const oldKey = 'chat.outbox'
/** What this version cannot read: it stops nobody, and nothing is thrown away. */
const asideKey = 'durable:chat.outbox.aside'

/** What waits to be sent, in its order, across restarts. */
export class OutboxJournal {
  readonly #photos: QueuedPhotos
  /** As it was read or written last. */
  #queue: readonly OutgoingMessage[] = []

  constructor(private readonly store: LocalStore) {
    this.#photos = new QueuedPhotos(store)
  }

  /** At once: it is read like the others, though the app be left before it was written with them. */
  note(message: OutgoingMessage) {
    this.#writeNotes([...this.#notes(), writeOutgoingMessage(message)])
  }

  /** It is in the journal, or not to be sent. */
  dropNotes(messages: readonly OutgoingMessage[]) {
    const notes = this.#notes()
    const ids = new Set<unknown>(messages.map(each => each.clientMessageId))
    const left = notes.filter(note => !isJsonObject(note) || !ids.has(note.clientMessageId))
    if (left.length < notes.length) this.#writeNotes(left)
  }

  async write(messages: readonly OutgoingMessage[]): Promise<void> {
    await this.#store(messages)
    this.dropNotes([...this.#queue, ...messages])
    this.#queue = messages
  }

  async #store(messages: readonly OutgoingMessage[]) {
    for (const message of messages) await this.#photos.keep(message)
    const entries = messages.map(message => ({
      ...writeOutgoingMessage(message),
      ...(message.pickedPhoto && { hasPickedPhoto: true }),
      ...(message.localPhoto && { localPhoto: writePhoto(message.localPhoto) }),
    }))
    await this.store.write(key, { messages: entries }, { durable: true })
    // The queue is stored: a file that stays is tidied up at the next start.
    await this.#photos
      .keepOnly(messages)
      .catch(error => reporter.reportError(error, 'removing queued chat photo'))
  }

  async read(): Promise<readonly OutgoingMessage[]> {
    const old = await this.#entries(oldKey)
    const stored = await this.#entries(key)
    const notes = this.#notes()
    const entries = [...stored, ...old, ...notes]
    const messages = new Map<string, OutgoingMessage>()
    const unreadable: unknown[] = []
    let isChanged = old.length > 0 || notes.length > 0
    for (const entry of entries) {
      if (isJsonObject(entry) && isOfNoUse(entry)) {
        isChanged = true
        await this.#deleteVoice(entry)
        continue
      }
      try {
        const message = await this.#read(Json.of(entry))
        if (!messages.has(message.clientMessageId)) messages.set(message.clientMessageId, message)
      } catch (error) {
        if (error instanceof FileError) throw error
        reporter.reportError(error, 'queued message set aside')
        unreadable.push(entry)
      }
    }
    if (unreadable.length > 0) {
      const aside = [...(await this.#entries(asideKey)), ...unreadable]
      await this.store.write(asideKey, { messages: aside }, { durable: true })
    }
    this.#queue = [...messages.values()]
    try {
      if (isChanged || unreadable.length > 0) await this.#store(this.#queue)
      // Others may have come meanwhile, behind these.
      if (notes.length > 0) this.#writeNotes(this.#notes().slice(notes.length))
      if (old.length > 0) await this.store.remove(oldKey)
      await this.#photos.tidy()
    } catch (error) {
      // A full phone: everything stays where it was found, and goes out all the same.
      if (!(error instanceof FileError)) throw error
      reporter.reportError(error, 'chat outbox not tidied up')
    }
    return this.#queue
  }

  #notes(): readonly unknown[] {
    const messages = this.store.noted(noteKey)?.messages
    return Array.isArray(messages) ? messages : []
  }

  #writeNotes(messages: readonly unknown[]) {
    this.store.note(noteKey, messages.length > 0 ? { messages } : undefined)
  }

  async #read(json: Json): Promise<OutgoingMessage> {
    const message = readOutgoingMessage(json)
    const photo = json.optional.object('localPhoto')
    const isPicked = json.optional.boolean('hasPickedPhoto')
    if (!photo && !isPicked) return message
    const { clientMessageId: id } = message
    const localPhoto = photo && (await this.#photos.open(id, photo))
    if (localPhoto) return { ...message, localPhoto }
    const pickedPhoto = isPicked && (await this.#photos.openPicked(id))
    if (pickedPhoto) return { ...message, pickedPhoto }
    return { ...message, failure: new ApiException({ statusCode: 404, code: 'chat_photo_unavailable' }) }
  }

  async #entries(from: string): Promise<readonly unknown[]> {
    try {
      const messages = (await this.store.read(from))?.messages
      return Array.isArray(messages) ? messages : []
    } catch (error) {
      if (!(error instanceof FormatError)) throw error
      reporter.reportError(error, 'chat outbox damaged')
      return []
    }
  }

  /** Its own recording, and no other file, whatever the entry names. */
  async #deleteVoice({ voice, clientMessageId }: JsonObject) {
    const name = isJsonObject(voice) ? String(voice.path).split('/').at(-1)! : ''
    if (name.startsWith(`chat-voice-${clientMessageId}`)) await this.store.deleteKeptFile(name)
  }
}

/** Older versions sent voice notes and places. */
const isOfNoUse = (entry: JsonObject) =>
  [entry.voice, entry.mediaId, entry.location].some(each => each !== undefined && each !== null)
