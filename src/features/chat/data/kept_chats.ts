import { isJsonObject, Json, type JsonObject, type Reader, readList } from '@/core/json'
import type { ApiClient } from '@/core/network/api_client'
import { apiClientProvider } from '@/core/providers'
import { realtimeEvents } from '@/core/realtime/realtime_events'
import type { Records } from '@/core/records/records'
import { postRecordsProvider } from '@/features/posts/data/post_records'
import { type Post, readPost } from '@/features/posts/domain/post'
import { provider } from '@/platform/container/container'
import { Turns } from '@/platform/turns'
import { type ChatMessage, newerCopy, readChatMessage, withMessages } from '../domain/chat_message'
import { type Conversation, readConversation } from '../domain/conversation'

type Entries = readonly JsonObject[]

const mostMessages = 40
const mostConversations = 100

/**
 * What the phone shows of the chats before the network has spoken. It follows all that is read of them, also while
 * nobody looks, so that a start without a network shows what was there last. There may be gaps between its messages.
 */
export class KeptChats {
  readonly #api: Pick<ApiClient, 'keptAnswer' | 'keepAnswer'>
  readonly #turns = new Turns()
  /** Heard, and not yet written: a page is written at once. */
  readonly #heard = new Map<string, JsonObject[]>()

  constructor(
    api: Pick<ApiClient, 'keptAnswer' | 'keepAnswer'>,
    private readonly posts: Pick<Records<Post>, 'put' | 'moment'>,
  ) {
    this.#api = api
  }

  /** Of a conversation that was never opened the list has brought one: enough to go on writing. */
  async messages(conversationId: string): Promise<readonly ChatMessage[]> {
    const messages = readList(await this.#read(messagesOf(conversationId)), readChatMessage)
    const last = (await this.conversations()).find(({ id }) => id === conversationId)?.lastMessage
    return last ? withMessages(messages, [last]) : messages
  }

  async conversations(): Promise<readonly Conversation[]> {
    return readList(await this.#read(allConversations), readConversation)
  }

  /** To be taken before a request leaves, for the messages of its answer. */
  moment(): number {
    return this.posts.moment()
  }

  hearMessage(message: JsonObject, asked = this.moment()) {
    const post = Json.of(message).optional.object('post', readPost)
    if (post) this.posts.put([post], asked)
    this.#hear(messagesOf(String(message.conversationId)), message, messages =>
      newestFirst(messages, each => String(each.id)).slice(0, mostMessages),
    )
  }

  /** Its words are to be gone from this phone, too. */
  hearDeletion(conversationId: string, messageId: string) {
    const emptied = (message: JsonObject) => (message.id === messageId ? withoutContent(message) : message)
    this.#change(messagesOf(conversationId), emptied)
    this.#change(allConversations, conversation => {
      const { lastMessage } = conversation
      return isJsonObject(lastMessage) ? { ...conversation, lastMessage: emptied(lastMessage) } : conversation
    })
  }

  hearConversation(conversation: JsonObject) {
    if (!isJsonObject(conversation.lastMessage)) return
    this.#hear(allConversations, conversation, conversations =>
      newestFirst(conversations, each => String((each.lastMessage as JsonObject).createdAt)).slice(
        0,
        mostConversations,
      ),
    )
  }

  #hear(key: string, record: JsonObject, tidy: (records: Entries) => Entries) {
    const waiting = this.#heard.get(key)
    if (waiting) return void waiting.push(record)
    this.#heard.set(key, [record])
    void this.#turns.take(key, async () => {
      const records = new Map((await this.#read(key)).map(each => [each.id, each]))
      const heard = this.#heard.get(key)!
      this.#heard.delete(key)
      for (const each of heard) records.set(each.id, newerRecord(records.get(each.id), each))
      await this.#api.keepAnswer(key, { items: tidy([...records.values()]) })
    })
  }

  #change(key: string, change: (record: JsonObject) => JsonObject) {
    void this.#turns.take(key, async () => {
      await this.#api.keepAnswer(key, { items: (await this.#read(key)).map(change) })
    })
  }

  async #read(key: string): Promise<Entries> {
    return (await this.#api.keptAnswer(key, json => json.list('items', each => each.raw))) ?? []
  }
}

const allConversations = 'chats'
const messagesOf = (conversationId: string) => `chats.${conversationId}`

const newestFirst = (records: Entries, keyOf: (record: JsonObject) => string) =>
  [...records].sort((a, b) => (keyOf(a) < keyOf(b) ? 1 : -1))

function newerRecord(known: JsonObject | undefined, other: JsonObject): JsonObject {
  if (!known) return other
  if ('unreadRevision' in other)
    return Number(known.unreadRevision) > Number(other.unreadRevision) ? known : other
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

/** One that the app cannot read would hide all the others. */
const rawIfReadable =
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
    return kept => kept.hearConversation(conversation)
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
