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

/** In the service's own words beside our reading of them. */
interface Known {
  readonly json: JsonObject
  readonly conversation: Conversation
  /** By the steady clock: an answer that was asked for before that says nothing against it. */
  readonly since: number
  /** When the member last had it before them. */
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
  /** As they are now: those that say something else than before. */
  readonly changed = new Events<readonly Conversation[]>()
  readonly #known = new Map<string, Known>()
  /** Otherwise only single ones were heard of, and they are not all. */
  #isListed = false
  #restoring: Promise<void> | undefined
  #isToKeep = false

  constructor(private readonly api: Pick<ApiClient, 'keptAnswer' | 'keepAnswer'>) {}

  get(id: string): Conversation | undefined {
    return this.#known.get(id)?.conversation
  }

  /** Also one that the phone remembers. */
  async find(isMeant: (conversation: Conversation) => boolean): Promise<Conversation | undefined> {
    await this.#restore()
    return [...this.#known.values()].find(({ conversation }) => isMeant(conversation))?.conversation
  }

  /** Those in which something was written, the latest first. Undefined when the phone has never seen their list. */
  async list(): Promise<readonly Conversation[] | undefined> {
    await this.#restore()
    if (!this.#isListed) return undefined
    const all = [...this.#known.values()].map(({ conversation }) => conversation)
    return all.filter(({ lastMessage }) => lastMessage).sort(compareConversations)
  }

  /** What the service has answered to a question of that moment. Gives what is true of them by now. */
  hearList(news: readonly JsonObject[], asked: number): readonly Conversation[] {
    this.#isListed = true
    return this.hear(news, asked)
  }

  /** The same of one that the member opens: the phone keeps it, however old it is. */
  hearOpened(news: JsonObject, asked: number): Conversation {
    const [conversation] = this.hear([news], asked)
    const { id } = conversation!
    this.#known.set(id, { ...this.#known.get(id)!, openedAt: Date.now() })
    this.#keep()
    return conversation!
  }

  /** Without a moment, it is something more about what is known. */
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

  /** The member has read up to this message. */
  hearReading(conversationId: string, messageId: string) {
    this.#change(conversationId, ({ conversation: { lastMessage, peer } }) => {
      const hasMore = lastMessage && lastMessage.id > messageId && lastMessage.senderId === peer?.id
      return hasMore ? undefined : { unreadCount: 0 }
    })
  }

  /** What tells only a part: of a conversation that nobody knows, it tells nothing. */
  async #change(id: string, changeOf: (known: Known) => JsonObject | undefined) {
    await this.#restore()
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
  }

  /** Many changes are written at once. */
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
