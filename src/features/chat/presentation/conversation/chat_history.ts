import { reporter } from '@/core/errors/reporter'
import { UserFacingError } from '@/core/errors/user_facing_error'
import { present } from '@/core/json'
import { moment } from '@/core/moment'
import { isClosed } from '@/core/network/api_exception'
import type { Page } from '@/core/network/page'
import { shared } from '@/core/runs'
import { RefreshQueue } from '@/core/values/refresh_queue'
import { keepTrue, Upkeep } from '@/core/values/upkeep'
import { liveEventsProvider } from '@/features/live/data/live_events'
import { Controller, controllerFamily, type Loaded } from '@/platform/container/container'
import { chatEventsProvider } from '../../data/chat_events'
import { type Changes, type ChangesMark, chatRepositoryProvider } from '../../data/chat_repository'
import { deliveredMessagesProvider } from '../../data/delivered_messages'
import { keptChatsProvider } from '../../data/kept_chats'
import {
  type ChatMessage,
  compareVersions,
  deletedCopy,
  passesOnClosedStream,
  passesOnWhatChanges,
  withMessages,
} from '../../domain/chat_message'
import { chatOutboxProvider } from '../writing/chat_outbox'

/** How many messages with a stream or a story are read again at each catch-up, the newest first. */
const mostShared = 10

interface HistorySource {
  /** The newest messages, or those before a cursor. */
  fetchPage(before?: string): Promise<Page<ChatMessage>>
  fetchChanges(since: ChangesMark): Promise<Changes>
  fetchMessage(id: string): Promise<ChatMessage>
  /** What the phone remembers: it may have gaps. */
  keptMessages(): Promise<readonly ChatMessage[]>
  /** These messages are in the history now, and need not be shown as sent from this phone any more. */
  arrived(messages: readonly ChatMessage[]): void
  delete(message: ChatMessage): Promise<void>
}

interface Messages {
  /** The newest first. */
  readonly items: readonly ChatMessage[]
  /** Older ones are still to come. Until the service has answered, others may be missing, too. */
  readonly hasMore: boolean
  /** Why older messages could not be loaded. */
  readonly loadMoreError?: unknown
}

/**
 * The messages of a conversation that the service has, without a gap up to the oldest one loaded. An error says that
 * some may be missing.
 *
 * Unlike the rows of other lists, messages have an order and versions of their own. So pages, events, answers and
 * changes may come in any order and any number of times: each message finds its place, and its latest copy wins.
 */
export class ChatHistory extends Controller<Loaded<Messages>> {
  readonly upkeep = new Upkeep(doubtedAt =>
    this.isCurrent && this.#asked <= doubtedAt ? () => this.#queue.request() : undefined,
  )
  readonly #source: HistorySource
  readonly #queue = new RefreshQueue(() => this.#look())
  /** All known messages, also single ones from before the loaded part: their page may be older than what was heard. */
  #known: readonly ChatMessage[] = []
  /** When each deletion was heard of, by `moment()`: copies that were asked for before that may still arrive. */
  readonly #deleted = new Map<string, number>()
  #isLoaded = false
  /** Where the loaded part begins. Undefined when the whole conversation is loaded. */
  #start: { readonly id: string; readonly cursor: string } | undefined
  #loadMoreError: unknown
  /**
   * All changes up to this version are here. Only the newest page, and a catch-up that came to its end, can say so: an
   * event knows nothing of those that were missed before it.
   */
  #since: string | undefined
  /** When the service was last asked for all news, by `moment()`. */
  #asked = Number.NEGATIVE_INFINITY

  constructor(source: HistorySource) {
    super({ busy: true })
    this.#source = source
    void this.#open()
  }

  async retry(): Promise<void> {
    this.state = { busy: true }
    await this.#queue.request().catch(() => {})
  }

  /** Does nothing while more is on its way, at the start of the conversation, and after a failure. */
  async loadMore(): Promise<void> {
    if (this.#isLoaded && this.#loadMoreError === undefined) await this.retryMore()
  }

  readonly retryMore = shared(() =>
    this.#isLoaded ? this.#loadOlder() : this.#queue.request().catch(() => {}),
  )

  /** Loads older ones until this message is there, or `signal` says that nobody wants it any more. */
  async loadBackTo(messageId: string, signal: AbortSignal): Promise<void> {
    const isMissing = () => !this.#isLoaded || (this.#start !== undefined && messageId < this.#start.id)
    while (isMissing() && !signal.aborted) {
      await this.retryMore()
      const error = this.#whyNoMore
      if (error !== undefined) throw error
    }
  }

  get #whyNoMore() {
    return this.#isLoaded ? this.#loadMoreError : this.state.error
  }

  async #loadOlder() {
    const start = this.#start
    if (!start) return
    const asked = moment()
    try {
      const page = await this.#source.fetchPage(start.cursor)
      this.#loadMoreError = undefined
      this.#startWith(page)
      this.put(page.items, asked)
    } catch (error) {
      this.reportFailure(error)
      this.#loadMoreError = error
    }
    this.#show()
  }

  lineIsBack() {
    this.#loadMoreError = undefined
    this.#show()
  }

  /** Takes in messages from an answer of the service. `asked`: a moment before it was asked for. */
  put(messages: readonly ChatMessage[], asked: number) {
    if (!this.isCurrent) return
    this.#known = withMessages(
      this.#known,
      messages.map(each => this.#asOf(asked, each)),
    )
    this.#show()
    this.#source.arrived(messages)
  }

  #asOf(asked: number, message: ChatMessage): ChatMessage {
    const deletedAt = this.#deleted.get(message.id)
    if (deletedAt === undefined || message.deletedAt) return message
    if (asked <= deletedAt) return deletedCopy(message)
    this.#deleted.delete(message.id)
    return message
  }

  /** Takes in the message of an event. If it was deleted here, the service is asked: the event may only be late. */
  hear(message: ChatMessage) {
    if (this.#deleted.has(message.id) && !message.deletedAt) this.upkeep.mayHaveChanged()
    else this.put([message], moment())
  }

  remove(messageId: string) {
    this.#deleted.set(messageId, moment())
    const emptied = (each: ChatMessage) => (each.deletedAt ? each : deletedCopy(each))
    this.#known = this.#known.map(each => (each.id === messageId ? emptied(each) : each))
    this.#show()
  }

  async delete(message: ChatMessage) {
    await this.#source.delete(message)
    this.remove(message.id)
  }

  override dispose() {
    this.upkeep.stop()
  }

  async #open() {
    const kept = await this.#source.keptMessages().catch(error => this.reportFailure(error))
    if (kept?.length && this.isCurrent) {
      this.#known = withMessages(this.#known, kept)
      this.#show()
    }
    await this.#queue.request().catch(() => {})
  }

  /** Asks what has changed since it was known for certain, or for the newest messages if it never was. */
  async #look() {
    const asked = moment()
    this.state = { ...this.state, busy: true }
    try {
      await (this.#since === undefined ? this.#loadNewest(asked) : this.#catchUp(this.#since))
      this.#asked = asked
      this.state = present({ value: this.state.value, busy: false })
      this.upkeep.lookAgain()
    } catch (error) {
      if (error instanceof UserFacingError) reporter.recordMessage(`chat not caught up: ${error}`)
      else this.reportFailure(error)
      this.state = { ...this.state, error, busy: false }
      this.#show()
      this.upkeep.failed(error)
      throw error
    }
  }

  async #loadNewest(asked: number) {
    const page = await this.#source.fetchPage()
    if (!this.isCurrent) return
    this.#since = page.items.reduce<string | undefined>(
      (latest, { updatedAt }) => (compareVersions(updatedAt, latest) > 0 ? updatedAt : latest),
      undefined,
    )
    this.#isLoaded = true
    this.#startWith(page)
    this.put(page.items, asked)
  }

  async #catchUp(since: string) {
    for (let mark: ChangesMark = { since }; ; ) {
      const asked = moment()
      const { items, upTo, hasMore } = await this.#source.fetchChanges(mark)
      if (!this.isCurrent) return
      this.put(items, asked)
      mark = upTo ?? mark
      if (hasMore && upTo) continue
      this.#since = mark.since
      return this.#renewShared()
    }
  }

  /** Reads messages again whose shared stream or story may be over, or open to the member: that doesn't change them. */
  async #renewShared() {
    const asked = moment()
    const shared = this.state.value!.items.filter(passesOnWhatChanges).slice(0, mostShared)
    const renewed = shared.map(({ id }) =>
      this.#source.fetchMessage(id).catch(error => {
        if (!isClosed(error)) throw error
      }),
    )
    this.put(
      (await Promise.all(renewed)).filter(each => each !== undefined),
      asked,
    )
  }

  #startWith({ items, nextCursor: cursor }: Page<ChatMessage>) {
    const id = items.at(-1)?.id ?? this.#start?.id ?? ''
    this.#start = cursor === undefined ? undefined : { id, cursor }
  }

  #show() {
    // A message that has just been sent stays on the screen, also where nothing else is known yet.
    if (!this.isCurrent || !(this.#isLoaded || this.#known.length > 0)) return
    const start = this.#start
    const items = start ? this.#known.filter(({ id }) => id >= start.id) : this.#known
    const hasMore = !this.#isLoaded || start !== undefined
    this.state = { ...this.state, value: present({ items, hasMore, loadMoreError: this.#whyNoMore }) }
  }
}

export const chatHistoryProvider = controllerFamily('chatHistory', (ref, id: string) => {
  const chats = ref.watch(chatRepositoryProvider)
  const kept = ref.watch(keptChatsProvider)
  const outbox = ref.watch(chatOutboxProvider)
  const history = new ChatHistory({
    fetchPage: before => chats.messages(id, before),
    fetchChanges: mark => chats.changes(id, mark),
    fetchMessage: messageId => chats.message(id, messageId),
    keptMessages: () => kept.messages(id),
    arrived: messages => void outbox.arrived(messages),
    async delete(message) {
      await chats.delete(message)
      await outbox.deleted(message.id)
    },
  })
  const isOurs = ({ conversationId }: { conversationId: string }) => conversationId === id
  ref.onDispose(
    ref
      .watch(deliveredMessagesProvider)
      .listen(({ message, asked }) => isOurs(message) && history.put([message], asked)),
  )
  ref.onDispose(
    ref.watch(chatEventsProvider).listen(event => {
      if (!isOurs(event)) return
      if (event.kind === 'message') history.hear(event.message)
      if (event.kind === 'deleted') history.remove(event.messageId)
    }),
  )
  ref.onDispose(
    ref.watch(liveEventsProvider).listen(event => {
      const isAbout = ({ live }: ChatMessage) => live?.id === event.streamId
      const isInvitation = event.kind === 'started' && event.visibility === 'inviteOnly'
      const changes = event.kind === 'ended' ? isAbout : isInvitation && passesOnClosedStream
      if (changes && history.state.value?.items.some(changes)) history.upkeep.mayHaveChanged()
    }),
  )
  keepTrue(ref, history)
  return history
})
