import { reporter } from '@/core/errors/reporter'
import { UserFacingError } from '@/core/errors/user_facing_error'
import { present } from '@/core/json'
import type { Page, Paged } from '@/core/network/page'
import { RefreshQueue } from '@/core/refresh_queue'
import { shared } from '@/core/runs'
import { keepTrue, Upkeep } from '@/core/upkeep'
import { Controller, controllerFamily, type Loaded } from '@/platform/container/container'
import { after } from '@/platform/timers'
import { chatEventsProvider } from '../data/chat_events'
import { type Changes, type ChangesMark, chatRepositoryProvider } from '../data/chat_repository'
import { deliveredMessagesProvider } from '../data/delivered_messages'
import { keptChatsProvider } from '../data/kept_chats'
import { type ChatMessage, compareVersions, deletedCopy, withMessages } from '../domain/chat_message'
import { chatOutboxProvider } from './chat_outbox'

/** In milliseconds. Something may be missing, and the next event may be long in coming. */
const retryAfter = 30_000

interface HistorySource {
  /** The newest messages, or those before a cursor. */
  fetchPage(before?: string): Promise<Page<ChatMessage>>
  fetchChanges(since: ChangesMark): Promise<Changes>
  /** What the phone remembers: it may have gaps. */
  keptMessages(): Promise<readonly ChatMessage[]>
  /** These are in their place now. */
  arrived(messages: readonly ChatMessage[]): void
  delete(message: ChatMessage): Promise<void>
}

/**
 * The messages of a conversation that the service has: the newest first, and without a gap up to the oldest one loaded.
 *
 * Unlike the rows of other lists, messages have an order and versions of their own. So pages, events, answers and
 * changes may come in any order and any number of times: each message finds its place, and its latest copy wins.
 */
export class ChatHistory extends Controller<Loaded<Paged<ChatMessage>>> {
  readonly upkeep = new Upkeep(doubtedAt =>
    this.isCurrent && this.#askedAt <= doubtedAt ? () => this.#queue.request() : undefined,
  )
  readonly #source: HistorySource
  readonly #queue = new RefreshQueue(() => this.#look())
  /** Also those before the loaded part, of which something was heard: their page may be older than that. */
  #known: readonly ChatMessage[] = []
  /** Older copies of them may still be on their way. */
  readonly #deleted = new Set<string>()
  #isLoaded = false
  /** Where the loaded part begins. Without it, it is the whole conversation. */
  #start: { readonly id: string; readonly cursor: string } | undefined
  #loadMoreError: unknown
  /**
   * Whatever changed until then is here. Only the newest page, and a catch-up that came to its end, can say so: an
   * event knows nothing of those that were missed before it.
   */
  #since: string | undefined
  /** By the steady clock. */
  #askedAt = Number.NEGATIVE_INFINITY
  #cancelRetry = () => {}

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
    if (this.#loadMoreError === undefined) await this.retryMore()
  }

  readonly retryMore = shared(() => this.#loadOlder())

  /** Loads older ones until this message is there, or `signal` says that nobody wants it any more. */
  async loadBackTo(messageId: string, signal: AbortSignal): Promise<void> {
    while (this.#start && messageId < this.#start.id && !signal.aborted) {
      await this.retryMore()
      if (this.#loadMoreError !== undefined) throw this.#loadMoreError
    }
  }

  async #loadOlder() {
    const start = this.#start
    if (!start) return
    try {
      const page = await this.#source.fetchPage(start.cursor)
      this.#loadMoreError = undefined
      this.#startWith(page)
      this.put(page.items)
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

  put(messages: readonly ChatMessage[]) {
    if (!this.isCurrent) return
    this.#known = withMessages(this.#known, messages.map(this.#asDeleted))
    this.#show()
    this.#source.arrived(messages)
  }

  remove(messageId: string) {
    this.#deleted.add(messageId)
    this.#known = this.#known.map(this.#asDeleted)
    this.#show()
  }

  async delete(message: ChatMessage) {
    await this.#source.delete(message)
    this.remove(message.id)
  }

  override dispose() {
    this.#cancelRetry()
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
    const askedAt = performance.now()
    this.#cancelRetry()
    this.state = { ...this.state, busy: true }
    try {
      await (this.#since === undefined ? this.#loadNewest() : this.#catchUp(this.#since))
      this.#askedAt = askedAt
      this.state = { ...this.state, busy: false }
    } catch (error) {
      if (error instanceof UserFacingError) reporter.recordMessage(`chat not caught up: ${error}`)
      else this.reportFailure(error)
      this.state = this.state.value ? { ...this.state, busy: false } : { error, busy: false }
      this.#cancelRetry = after(retryAfter, () => this.upkeep.mayHaveChanged())
      throw error
    }
  }

  async #loadNewest() {
    const page = await this.#source.fetchPage()
    if (!this.isCurrent) return
    this.#since = page.items.reduce<string | undefined>(
      (latest, { updatedAt }) => (compareVersions(updatedAt, latest) > 0 ? updatedAt : latest),
      undefined,
    )
    this.#isLoaded = true
    this.#startWith(page)
    this.put(page.items)
  }

  async #catchUp(since: string) {
    for (let mark: ChangesMark = { since }; ; ) {
      const { items, upTo, hasMore } = await this.#source.fetchChanges(mark)
      if (!this.isCurrent) return
      this.put(items)
      mark = upTo ?? mark
      if (hasMore && upTo) continue
      this.#since = mark.since
      return
    }
  }

  #startWith({ items, nextCursor: cursor }: Page<ChatMessage>) {
    const id = items.at(-1)?.id ?? this.#start?.id ?? ''
    this.#start = cursor === undefined ? undefined : { id, cursor }
  }

  readonly #asDeleted = (message: ChatMessage) =>
    this.#deleted.has(message.id) && !message.deletedAt ? deletedCopy(message) : message

  #show() {
    // What stood there while it waited to be sent stays, also where nothing else is known yet.
    if (!this.isCurrent || !(this.#isLoaded || this.#known.length > 0)) return
    const start = this.#start
    const items = start ? this.#known.filter(({ id }) => id >= start.id) : this.#known
    const value = present({ items, nextCursor: start?.cursor, loadMoreError: this.#loadMoreError })
    this.state = { value, busy: this.state.busy }
  }
}

export const chatHistoryProvider = controllerFamily('chatHistory', (ref, id: string) => {
  const chats = ref.watch(chatRepositoryProvider)
  const kept = ref.watch(keptChatsProvider)
  const outbox = ref.watch(chatOutboxProvider)
  const history = new ChatHistory({
    fetchPage: before => chats.messages(id, before),
    fetchChanges: mark => chats.changes(id, mark),
    keptMessages: () => kept.messages(id),
    arrived: messages => void outbox.arrived(messages),
    async delete(message) {
      await chats.delete(message)
      await outbox.deleted(message.id)
    },
  })
  const isOurs = ({ conversationId }: { conversationId: string }) => conversationId === id
  ref.onDispose(
    ref.watch(deliveredMessagesProvider).listen(message => isOurs(message) && history.put([message])),
  )
  ref.onDispose(
    ref.watch(chatEventsProvider).listen(event => {
      if (!isOurs(event)) return
      if (event.kind === 'message') history.put([event.message])
      if (event.kind === 'deleted') history.remove(event.messageId)
    }),
  )
  keepTrue(ref, history)
  return history
})
