import { Json, type JsonObject, type Reader, readList } from '@/core/json'
import { moment } from '@/core/moment'
import type { ApiClient } from '@/core/network/api_client'
import { apiClientProvider } from '@/core/providers'
import { realtimeEvents } from '@/core/realtime/realtime_events'
import type { Records } from '@/core/records/records'
import { postRecordsProvider } from '@/features/posts/data/post_records'
import { type Post, readPost } from '@/features/posts/domain/post'
import { provider } from '@/platform/container/container'
import { Turns } from '@/platform/time/turns'
import { type ChatMessage, newerCopy, readChatMessage, withMessages } from '../domain/chat_message'
import { readConversation } from '../domain/conversation'
import { Conversations } from './conversations'

type Entries = readonly JsonObject[]

const mostMessages = 40

/**
 * What the phone shows of the chats before the network has spoken. It follows all that is read of them, also while
 * nobody looks, so that a start without a network shows what was there last. There may be gaps between its messages.
 */
export class KeptChats {
  readonly conversations: Conversations
  readonly #api: Pick<ApiClient, 'keptAnswer' | 'keepAnswer'>
  readonly #turns = new Turns()
  /** Messages that are still to be written: those of a page are written in one go. */
  readonly #heard = new Map<string, JsonObject[]>()

  constructor(
    api: Pick<ApiClient, 'keptAnswer' | 'keepAnswer'>,
    private readonly posts: Pick<Records<Post>, 'get' | 'put' | 'change'>,
  ) {
    this.#api = api
    this.conversations = new Conversations(api)
  }

  /** Of a conversation that was never opened, there is only the last message, which the list has brought. */
  async messages(conversationId: string): Promise<readonly ChatMessage[]> {
    const messages = readList(await this.#read(messagesOf(conversationId)), readChatMessage)
    const last = (await this.conversations.find(({ id }) => id === conversationId))?.lastMessage
    return last ? withMessages(messages, [last]) : messages
  }

  hearMessage(message: JsonObject, asked = moment()) {
    const post = Json.of(message).optional.object('post', readPost)
    if (post) this.#hearPost(post, asked)
    this.conversations.hearMessage(message)
    const key = messagesOf(String(message.conversationId))
    const waiting = this.#heard.get(key)
    if (waiting) return void waiting.push(message)
    this.#heard.set(key, [message])
    void this.#turns.take(key, async () => {
      const messages = new Map((await this.#read(key)).map(each => [each.id, each]))
      const heard = this.#heard.get(key)!
      this.#heard.delete(key)
      for (const each of heard) messages.set(each.id, newerMessage(messages.get(each.id), each))
      const newestFirst = [...messages.values()].sort((a, b) => (String(a.id) < String(b.id) ? 1 : -1))
      await this.#api.keepAnswer(key, { items: newestFirst.slice(0, mostMessages) })
    })
  }

  /**
   * Who passes a post on hears of their message twice, and its event may not count it yet: of both numbers the higher
   * one is true, whichever comes last.
   */
  #hearPost(post: Post, asked: number) {
    const sharesCount = Math.max(post.sharesCount, this.posts.get(post.id)?.sharesCount ?? 0)
    this.posts.put([{ ...post, sharesCount }], asked)
    this.posts.change(post.id, known => ({ ...known, sharesCount }))
  }

  /** The words of a deleted message are to be gone from this phone, too. */
  hearDeletion(conversationId: string, messageId: string) {
    this.conversations.hearDeletion(conversationId, messageId, withoutContent)
    const key = messagesOf(conversationId)
    void this.#turns.take(key, async () => {
      const messages = await this.#read(key)
      const items = messages.map(each => (each.id === messageId ? withoutContent(each) : each))
      await this.#api.keepAnswer(key, { items })
    })
  }

  async #read(key: string): Promise<Entries> {
    return (await this.#api.keptAnswer(key, json => json.list('items', each => each.raw))) ?? []
  }
}

const messagesOf = (conversationId: string) => `chats.${conversationId}`

function newerMessage(known: JsonObject | undefined, other: JsonObject): JsonObject {
  if (!known) return other
  const copy = readChatMessage(Json.of(known))
  return newerCopy(copy, readChatMessage(Json.of(other))) === copy ? known : other
}

const withoutContent = ({
  id,
  conversationId,
  senderId,
  clientMessageId,
  createdAt,
  updatedAt,
}: JsonObject) => ({
  ...{ id, conversationId, senderId, clientMessageId, createdAt, updatedAt },
  deletedAt: new Date().toISOString(),
})

/** Gives JSON as it is, if the app can read it: a kept entry that it can't read would hide all the others. */
export const rawIfReadable =
  (read: Reader<unknown>) =>
  (json: Json): JsonObject => {
    read(json)
    return json.raw
  }

const hearMessage = (json: Json) => {
  const message = json.object('message', rawIfReadable(readChatMessage))
  return (kept: KeptChats) => kept.hearMessage(message)
}

const eventsProvider = realtimeEvents<(kept: KeptChats) => void>('keptChatEvents', {
  'message:new': hearMessage,
  'message:updated': hearMessage,
  'message:deleted': json => kept => kept.hearDeletion(json.text('conversationId'), json.text('messageId')),
  'chat:updated': json => {
    const conversation = json.object('conversation', rawIfReadable(readConversation))
    return kept => kept.conversations.hear([conversation], moment())
  },
})

export const keptChatsProvider = provider(
  'keptChats',
  ref => {
    const kept = new KeptChats(ref.watch(apiClientProvider), ref.watch(postRecordsProvider))
    ref.onDispose(ref.watch(eventsProvider).listen(tell => tell(kept)))
    return kept
  },
  { keepAlive: true },
)
