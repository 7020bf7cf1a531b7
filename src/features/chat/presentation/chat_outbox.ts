import { sessionUserIdProvider } from '@/core/auth/session'
import { reporter } from '@/core/errors/reporter'
import { LocalStorageUnavailable } from '@/core/errors/user_facing_error'
import { Events } from '@/core/events'
import { ApiException } from '@/core/network/api_exception'
import { rememberSentPicture } from '@/core/pictures/picture_address'
import { catchUpProvider } from '@/core/realtime/catch_up'
import { localStoreProvider } from '@/core/storage/account_stores'
import type { PreparedMedia } from '@/features/media/domain/prepared_media'
import { Controller, controllerProvider } from '@/platform/container/container'
import { FileError } from '@/platform/files/database'
import { after } from '@/platform/timers'
import { Turns } from '@/platform/turns'
import { chatEventsProvider } from '../data/chat_events'
import { chatRepositoryProvider } from '../data/chat_repository'
import { OutboxJournal } from '../data/outbox_journal'
import type { ChatMessage } from '../domain/chat_message'
import type { OutgoingMessage } from '../domain/outgoing_message'

/** In milliseconds. Who has reason to hope need not wait so long: see `hurry`. */
const pause = 30_000
/** So many conversations are written to at once, and so many of them get photos. */
const most = 4
const mostPhotos = 2

type Queue = readonly OutgoingMessage[]

interface OutboxNeeds {
  readonly journal: Pick<OutboxJournal, 'read' | 'write' | 'note' | 'dropNotes'>
  readonly send: (message: OutgoingMessage) => Promise<ChatMessage>
  /** Makes of what was picked what is sent. */
  readonly preparePhoto: (picked: Blob) => Promise<PreparedMedia>
  /** Gives the id that the service knows the photo by. */
  readonly uploadPhoto: (message: OutgoingMessage) => Promise<string>
  readonly myId: string | undefined
}

/**
 * Every message of the member from the tap until the service has it, in the order of the taps. It shows at once, and
 * leaves only when it is stored: whatever becomes of the line or the phone, it goes out, and under the id that it was
 * given here, so that none arrives twice. A conversation's messages leave one by one. One that the service refuses
 * waits for the member and holds up no other.
 */
export class ChatOutbox extends Controller<Queue> {
  /** The service has it. Told before it leaves the queue, so that it never blinks. */
  readonly delivered = new Events<ChatMessage>()
  readonly #needs: OutboxNeeds
  readonly #turns = new Turns()
  #stored: Queue = []
  /** Behind the others on the screen, and still on their way into the journal. */
  #unstored: Queue = []
  #restored: Promise<void> | undefined
  /** What is on its way, by its conversation. */
  readonly #sending = new Map<string, OutgoingMessage>()
  /** Messages that failed for a reason that passes, with what ends their pause. */
  readonly #resting = new Map<string, () => void>()
  #hurries = 0

  constructor(needs: OutboxNeeds) {
    super([])
    this.#needs = needs
    void this.#start()
  }

  /** Shows it at once. Settles when it is stored; one that can't be stored is taken back, and not sent. */
  async add(message: OutgoingMessage): Promise<void> {
    const isIn = (queue: Queue) => queue.some(each => each.clientMessageId === message.clientMessageId)
    if (isIn(this.state)) return
    // A photo takes a moment to store, and who sees that it was sent may close the app.
    if (!message.pickedPhoto) {
      this.#needs.journal.note(message)
      this.#unstored = [...this.#unstored, message]
    }
    this.#show()
    try {
      await this.#change(queue => (isIn(queue) ? queue : [...queue, message]))
    } catch (error) {
      this.#needs.journal.dropNotes([message])
      throw error
    } finally {
      this.#unstored = this.#unstored.filter(each => each !== message)
      this.#show()
    }
  }

  /** Sends a refused one again. */
  async retry(id: string): Promise<void> {
    await this.#change(queue =>
      queue.map(message => {
        if (message.clientMessageId !== id) return message
        const { failure: _, ...again } = message
        return again
      }),
    )
    this.hurry()
  }

  discard(id: string): Promise<void> {
    return this.#change(queue => queue.filter(each => each.clientMessageId !== id))
  }

  /** The service has these, whoever said so: an answer may be lost, and its message be there all the same. */
  async arrived(messages: readonly ChatMessage[]): Promise<void> {
    this.#showOwnCopy(messages)
    if (this.#stored.length === 0) return
    const ours = new Set(
      messages.filter(each => each.senderId === this.#needs.myId).map(each => each.clientMessageId),
    )
    if (!this.#stored.some(each => ours.has(each.clientMessageId))) return
    await this.#release(ours)
  }

  /** There is reason to hope for an answer: nothing rests any longer. */
  hurry() {
    this.#hurries++
    for (const wake of this.#resting.values()) wake()
    this.#resting.clear()
    void this.#start()
  }

  override dispose() {
    for (const wake of this.#resting.values()) wake()
  }

  async #start() {
    try {
      await this.#restore()
      this.#pump()
    } catch (error) {
      reporter.reportError(error, 'chat outbox not restored')
      this.#rest('the queue')
    }
  }

  #restore(): Promise<void> {
    this.#restored ??= this.#turns.take('queue', async () => {
      try {
        this.#stored = await this.#needs.journal.read()
        this.#show()
      } catch (error) {
        this.#restored = undefined
        throw asStorageFailure(error)
      }
    })
    return this.#restored
  }

  async #change(change: (queue: Queue) => Queue) {
    await this.#restore()
    await this.#turns.take('queue', async () => {
      const next = change(this.#stored)
      if (next === this.#stored) return
      try {
        await this.#needs.journal.write(next)
      } catch (error) {
        throw asStorageFailure(error)
      }
      // The store of an ended session takes nothing, and says nothing.
      if (!this.isCurrent) throw new LocalStorageUnavailable()
      this.#stored = next
      this.#show()
    })
    this.#pump()
  }

  /**
   * The service has them. A full phone cannot store that, and must not hold up the next one: after a restart they would
   * be sent once more, and answered with the same message.
   */
  async #release(ids: ReadonlySet<string>) {
    const rest = (queue: Queue) => queue.filter(each => !ids.has(each.clientMessageId))
    await this.#change(rest).catch(() => {
      this.#stored = rest(this.#stored)
      this.#show()
      this.#pump()
    })
  }

  #show() {
    const stored = new Set(this.#stored.map(each => each.clientMessageId))
    const unstored = this.#unstored.filter(each => !stored.has(each.clientMessageId))
    this.state = [...this.#stored, ...unstored]
  }

  #pump() {
    if (!this.isCurrent) return
    const seen = new Set<string>()
    for (const message of this.#stored) {
      const { conversationId, clientMessageId, failure } = message
      if (failure || seen.has(conversationId)) continue
      seen.add(conversationId)
      if (this.#sending.has(conversationId) || this.#resting.has(clientMessageId)) continue
      const photos = [...this.#sending.values()].filter(hasPhoto)
      const hasRoom = this.#sending.size < most && !(hasPhoto(message) && photos.length >= mostPhotos)
      if (hasRoom) void this.#attempt(message)
    }
  }

  async #attempt(message: OutgoingMessage) {
    const { conversationId, clientMessageId } = message
    const hurries = this.#hurries
    this.#sending.set(conversationId, message)
    const isSettled = await this.#deliver(message).catch(error => {
      if (this.isCurrent) reporter.reportError(error, 'chat message not sent yet')
      return false
    })
    this.#sending.delete(conversationId)
    if (!this.isCurrent) return
    if (!isSettled && hurries === this.#hurries) this.#rest(clientMessageId)
    this.#pump()
  }

  /** False when it is worth another attempt. */
  async #deliver(message: OutgoingMessage): Promise<boolean> {
    const { clientMessageId: id } = message
    try {
      const stored = await this.#sendWhole(message)
      if (!this.isCurrent || !stored) return true
      this.#showOwnCopy([stored])
      this.delivered.tell(stored)
      await this.#release(new Set([id]))
      return true
    } catch (error) {
      if (!this.isCurrent) return true
      if (!(error instanceof ApiException)) throw error
      if (willPass(error)) {
        reporter.recordMessage(`message waits for the network: ${error}`)
        return false
      }
      await this.#change(queue =>
        queue.map(each => (each.clientMessageId === id ? { ...each, failure: error } : each)),
      )
      return true
    }
  }

  /** Who has sent a photo goes on looking at the file of this phone. */
  #showOwnCopy(stored: readonly ChatMessage[]) {
    for (const { clientMessageId, localPhoto } of this.state) {
      const photo = localPhoto && stored.find(each => each.clientMessageId === clientMessageId)?.photo
      if (!photo) continue
      rememberSentPicture(photo.url, localPhoto.file.content)
      if (photo.thumbnailUrl && localPhoto.thumbnail)
        rememberSentPicture(photo.thumbnailUrl, localPhoto.thumbnail.content)
    }
  }

  /** Undefined when the message was thrown away while its photo was on its way. */
  async #sendWhole(message: OutgoingMessage): Promise<ChatMessage | undefined> {
    const { send, preparePhoto, uploadPhoto } = this.#needs
    const { pickedPhoto, ...rest } = message
    if (pickedPhoto) {
      const prepared = { ...rest, localPhoto: await preparePhoto(pickedPhoto) }
      return (await this.#replace(prepared)) ? this.#sendWhole(prepared) : undefined
    }
    if (!message.localPhoto) return send(message)
    if (message.photoId !== undefined) {
      try {
        return await send(message)
      } catch (error) {
        // The service does not keep for ever what belongs to no message.
        if (!(error instanceof ApiException) || error.code !== 'chat_photo_unavailable') throw error
      }
    }
    const uploaded = { ...message, photoId: await uploadPhoto(message) }
    return (await this.#replace(uploaded)) ? send(uploaded) : undefined
  }

  /** False when it is no longer there. */
  async #replace(message: OutgoingMessage): Promise<boolean> {
    const isIt = (each: OutgoingMessage) => each.clientMessageId === message.clientMessageId
    await this.#change(queue => queue.map(each => (isIt(each) ? message : each)))
    return this.#stored.some(isIt)
  }

  #rest(id: string) {
    this.#resting.get(id)?.()
    const wake = after(pause, () => {
      this.#resting.delete(id)
      void this.#start()
    })
    this.#resting.set(id, wake)
  }
}

const hasPhoto = ({ pickedPhoto, localPhoto }: OutgoingMessage) => Boolean(pickedPhoto ?? localPhoto)

function asStorageFailure(error: unknown): unknown {
  if (!(error instanceof FileError)) return error
  reporter.reportError(error, 'chat outbox storage unavailable')
  return new LocalStorageUnavailable()
}

/** Says nothing against the message: the service is busy or still at it, or the app or its session is too old. */
const willPass = ({ statusCode, code }: ApiException) =>
  statusCode === undefined ||
  statusCode >= 500 ||
  [401, 408, 426, 429].includes(statusCode) ||
  code === 'request_in_progress'

export const chatOutboxProvider = controllerProvider(
  'chatOutbox',
  ref => {
    const photos = async () => ref.read((await import('../data/chat_photos')).chatPhotosProvider)
    const outbox = new ChatOutbox({
      journal: new OutboxJournal(ref.watch(localStoreProvider)),
      send: ref.watch(chatRepositoryProvider).send,
      preparePhoto: async picked => (await photos()).prepare(picked),
      uploadPhoto: async message => (await photos()).upload(message),
      myId: ref.watch(sessionUserIdProvider),
    })
    ref.listen(catchUpProvider, () => outbox.hurry())
    ref.onDispose(
      ref.watch(chatEventsProvider).listen(event => {
        if (event.kind === 'message') void outbox.arrived([event.message])
      }),
    )
    return outbox
  },
  // What was sent goes out, whatever the member looks at.
  { keepAlive: true },
)
