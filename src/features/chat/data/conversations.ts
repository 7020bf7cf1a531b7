import { reporter } from '@/core/errors/reporter'
import { Events } from '@/core/events'
import { isJsonObject, Json, type JsonObject } from '@/core/json'
import type { ApiClient } from '@/core/network/api_client'
import { sameData } from '@/core/records/same_data'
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
}

const keptAs = 'chats'
const mostKept = 100

/**
 * The one copy of each conversation. Whatever tells of one ends here, in any order: answers, events, and what the
 * member did. Whoever shows conversations, or counts what is unread, follows it, and the phone keeps the latest.
 */
export class Conversations {
  /** As they are now: those that say something else than before. */
  readonly changed = new Events<readonly Conversation[]>()
  readonly #known = new Map<string, Known>()
  #restoring: Promise<void> | undefined
  #isToKeep = false

  constructor(private readonly api: Pick<ApiClient, 'keptAnswer' | 'keepAnswer'>) {}

  get(id: string): Conversation | undefined {
    return this.#known.get(id)?.conversation
  }

  /** The latest first; with those that the phone remembers. */
  async all(): Promise<readonly Conversation[]> {
    await this.#restore()
    return this.#latest().map(({ conversation }) => conversation)
  }

  /** Gives what is true of them by now. */
  hear(news: readonly JsonObject[]): readonly Conversation[] {
    const changed = news.flatMap(each => this.#learn(each))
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

  #learn(news: JsonObject): Conversation[] {
    const id = String(news.id)
    const known = this.#known.get(id)
    const json = known ? newerConversation(known.json, news) : news
    if (known && sameData(known.json, json)) return []
    const conversation = readConversation(Json.of(json))
    this.#known.set(id, { json, conversation })
    return [conversation]
  }

  #restore(): Promise<void> {
    this.#restoring ??= this.#readKept()
    return this.#restoring
  }

  async #readKept() {
    try {
      const kept = await this.api.keptAnswer(keptAs, json => json.list('items', each => each.raw))
      for (const each of kept ?? []) {
        const news = this.#known.get(String(each.id))?.json
        this.#learn(each)
        if (news) this.#learn(news)
      }
    } catch (error) {
      reporter.reportError(error, 'kept conversations unreadable')
    }
  }

  #latest() {
    return [...this.#known.values()]
      .filter(({ conversation }) => conversation.lastMessage)
      .sort((a, b) => compareConversations(a.conversation, b.conversation))
  }

  /** Many changes are written at once. */
  async #keep() {
    if (this.#isToKeep) return
    this.#isToKeep = true
    await this.#restore()
    this.#isToKeep = false
    const items = this.#latest().slice(0, mostKept)
    await this.api.keepAnswer(keptAs, { items: items.map(({ json }) => json) })
  }
}
