import { reporter } from '@/core/errors/reporter'
import { Events } from '@/core/events'
import { isJsonObject, Json, type JsonObject, present } from '@/core/json'
import type { ApiClient } from '@/core/network/api_client'
import { renewed, sameData } from '@/core/records/same_data'
import { batch } from '@/platform/container/container'
import type { ChatUnread } from '../domain/chat_unread'
import {
  type Conversation,
  compareConversations,
  newerConversation,
  readConversation,
} from '../domain/conversation'

/** A conversation as the service wrote it, and as it was read here. */
interface Known {
  readonly json: JsonObject
  readonly conversation: Conversation
  /** A moment: what was asked for before that is older than what is known. */
  readonly since: number
  /** When the member last opened it. */
  readonly openedAt?: number | undefined
}

const keptAs = 'chats'
const mostKept = 100
const never = Number.NEGATIVE_INFINITY

/**
 * The one copy of each conversation. Whatever tells of one ends here, in any order: answers, events, and what the
 * member did. Whoever shows conversations, or counts what is unread, follows it, and the phone keeps the latest.
 */
export class Conversations {
  /** Tells which conversations have changed, as they are now. */
  readonly changed = new Events<readonly Conversation[]>()
  readonly #known = new Map<string, Known>()
  /** The service has sent the whole list. Otherwise only single conversations are known. */
  #isListed = false
  #restoring: Promise<void> | undefined
  #isRestored = false
  #isToKeep = false

  constructor(private readonly api: Pick<ApiClient, 'keptAnswer' | 'keepAnswer'>) {}

  get(id: string): Conversation | undefined {
    return this.#known.get(id)?.conversation
  }

  /** Finds a conversation, also among those that the phone remembers. */
  async find(isMeant: (conversation: Conversation) => boolean): Promise<Conversation | undefined> {
    await this.#restore()
    return [...this.#known.values()].find(({ conversation }) => isMeant(conversation))?.conversation
  }

  /** The conversations in which something was written, the latest first. Undefined when their list was never read. */
  async list(): Promise<readonly Conversation[] | undefined> {
    await this.#restore()
    if (!this.#isListed) return undefined
    const all = [...this.#known.values()].map(({ conversation }) => conversation)
    return all.filter(({ lastMessage }) => lastMessage).sort(compareConversations)
  }

  /** Takes in a list from the service that was asked for at that moment, and gives what is true of it by now. */
  hearList(news: readonly JsonObject[], asked: number): readonly Conversation[] {
    this.#isListed = true
    return this.hear(news, asked)
  }

  /** The same for a conversation that the member opens: the phone keeps it, however old it is. */
  hearOpened(news: JsonObject, asked: number): Conversation {
    const [conversation] = this.hear([news], asked)
    const { id } = conversation!
    this.#known.set(id, { ...this.#known.get(id)!, openedAt: Date.now() })
    this.#keep()
    return conversation!
  }

  /** Without `asked`, the news were made here from what is known, and are never late. */
  hear(news: readonly JsonObject[], asked?: number): readonly Conversation[] {
    const changed = news.flatMap(each => this.#learn(each, asked))
    if (changed.length > 0) {
      batch(() => this.changed.tell(changed))
      this.#keep()
    }
    return news.map(({ id }) => this.get(String(id))!)
  }

  hearMessage(message: JsonObject) {
    this.#change(String(message.conversationId), ({ conversation: { lastMessage } }) =>
      lastMessage && lastMessage.id > String(message.id) ? undefined : { lastMessage: message },
    )
  }

  /** `emptied` is what is left of the message. */
  hearDeletion(conversationId: string, messageId: string, emptied: (message: JsonObject) => JsonObject) {
    this.#change(conversationId, ({ json: { lastMessage } }) =>
      isJsonObject(lastMessage) && lastMessage.id === messageId
        ? { lastMessage: emptied(lastMessage) }
        : undefined,
    )
  }

  hearUnread(all: readonly ChatUnread[]) {
    this.hear(
      all.flatMap(({ conversationId, ...unread }) => {
        const known = this.#known.get(conversationId)
        return known ? { ...known.json, ...unread } : []
      }),
    )
  }

  /** Changes a part of a conversation that is known. Of an unknown one, a part is worth nothing. */
  async #change(id: string, changeOf: (known: Known) => JsonObject | undefined) {
    // A later turn would draw the chats a second time for the same event.
    if (!this.#isRestored) await this.#restore()
    const known = this.#known.get(id)
    const change = known && changeOf(known)
    if (change) this.hear([{ ...known.json, ...change }])
  }

  #learn(news: JsonObject, asked?: number): Conversation[] {
    const id = String(news.id)
    const known = this.#known.get(id)
    const since = known?.since ?? never
    const isLate = asked !== undefined && asked < since
    const json = known ? newerConversation(known.json, news, isLate) : news
    const isKnown = known !== undefined && sameData(known.json, json)
    const conversation = isKnown ? known.conversation : asNow(known, readConversation(Json.of(json)))
    this.#known.set(id, { ...known, json, conversation, since: Math.max(since, asked ?? never) })
    return isKnown ? [] : [conversation]
  }

  #restore(): Promise<void> {
    this.#restoring ??= this.#readKept()
    return this.#restoring
  }

  async #readKept() {
    try {
      const kept = await this.api.keptAnswer(keptAs, json => json)
      for (const each of kept?.list('items', item => item) ?? []) {
        const { raw } = each.object('conversation')
        this.#learn(raw, never)
        const id = String(raw.id)
        const known = this.#known.get(id)!
        const { openedAt = each.optional.integer('openedAt') } = known
        this.#known.set(id, { ...known, openedAt })
      }
      this.#isListed ||= kept?.boolean('isListed') ?? false
    } catch (error) {
      reporter.reportError(error, 'kept conversations unreadable')
    }
    this.#isRestored = true
  }

  /** Changes that come close together are written in one go. */
  async #keep() {
    if (this.#isToKeep) return
    this.#isToKeep = true
    await this.#restore()
    this.#isToKeep = false
    const latest = [...this.#known.values()].sort((a, b) => lastUseOf(b) - lastUseOf(a)).slice(0, mostKept)
    const items = latest.map(({ json: conversation, openedAt }) => present({ conversation, openedAt }))
    await this.api.keepAnswer(keptAs, { isListed: this.#isListed, items })
  }
}

const lastUseOf = ({ conversation: { lastMessage }, openedAt = 0 }: Known) =>
  Math.max(openedAt, lastMessage?.createdAt.getTime() ?? 0)

const asNow = (known: Known | undefined, now: Conversation) =>
  known ? renewed(known.conversation, now) : now
