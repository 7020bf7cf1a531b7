import { Json, type JsonObject, present } from '@/core/json'
import { moment } from '@/core/moment'
import type { ApiClient } from '@/core/network/api_client'
import { unlessMissing } from '@/core/network/api_exception'
import { path } from '@/core/network/api_path'
import type { Page } from '@/core/network/page'
import { apiClientProvider } from '@/core/providers'
import { provider } from '@/platform/container/container'
import { type ChatMessage, readChatMessage, readVersion } from '../domain/chat_message'
import { type ChatUnread, readChatUnread } from '../domain/chat_unread'
import { type Conversation, readConversation } from '../domain/conversation'
import { type KeptChats, keptChatsProvider, rawIfReadable } from './kept_chats'

/** Up to where the changes of a conversation are known. */
export interface ChangesMark {
  /** A time, as the service wrote it. */
  readonly since: string
  /** The last message of that time that is known. */
  readonly after?: string
}

export interface Changes {
  readonly items: readonly ChatMessage[]
  /** Up to the last entry, also when the app could not read that. Absent when there was none. */
  readonly upTo?: ChangesMark
  readonly hasMore: boolean
}

export class ChatRepository {
  constructor(
    private readonly api: ApiClient,
    private readonly kept: KeptChats,
  ) {}

  /** Takes in the answer to a message that was sent at that moment. */
  readonly hear = (json: JsonObject, asked: number): ChatMessage => this.#messageReader(asked)(Json.of(json))

  /** Notes the moment, so it has to be made before the request leaves. */
  #messageReader(asked = moment()): (json: Json) => ChatMessage {
    return json => {
      const message = readChatMessage(json)
      this.kept.hearMessage(json.raw, asked)
      return message
    }
  }

  /** Notes the moment, so it has to be made before the request leaves. */
  #conversationReader(): (json: Json) => Conversation {
    const asked = moment()
    return json => this.kept.conversations.hearOpened(json.raw, asked)
  }

  readonly conversations = async (cursor?: string): Promise<Page<Conversation>> => {
    const asked = moment()
    const page = await this.api.getPage(path`/chats`, rawIfReadable(readConversation), { query: { cursor } })
    return { ...page, items: this.kept.conversations.hearList(page.items, asked) }
  }

  /** How much is unread in each conversation. */
  readonly unread = async (): Promise<readonly ChatUnread[]> => {
    const unread = await this.api.getObject(path`/chats/unread`, json =>
      json.list('conversations', each => readChatUnread(each, each.text('conversationId'))),
    )
    this.kept.conversations.hearUnread(unread)
    return unread
  }

  readonly conversation = (id: string): Promise<Conversation> =>
    this.api.getObject(path`/chats/${id}`, this.#conversationReader())

  /** The conversation with a member, found or made. */
  readonly directConversation = (userId: string): Promise<Conversation> =>
    this.api.send('POST', path`/chats/direct`, { body: { userId }, read: this.#conversationReader() })

  /** The newest first. */
  readonly messages = (id: string, before?: string): Promise<Page<ChatMessage>> =>
    this.api.getPage(path`/chats/${id}/messages`, this.#messageReader(), { query: { before } })

  readonly message = (id: string, messageId: string): Promise<ChatMessage> =>
    this.api.getObject(path`/chats/${id}/messages/${messageId}`, this.#messageReader())

  readonly changes = (id: string, { since, after }: ChangesMark): Promise<Changes> => {
    const readMessage = this.#messageReader()
    return this.api.getObject(
      path`/chats/${id}/messages/changes`,
      json => {
        const last = json.list('items', each => each).at(-1)
        return present({
          items: json.list('items', readMessage),
          upTo: last && { since: readVersion(last), after: last.text('id') },
          hasMore: json.boolean('hasMore'),
        })
      },
      { query: { since, after } },
    )
  }

  readonly delete = async (message: ChatMessage): Promise<void> => {
    await this.api.send('DELETE', pathOf(message)).catch(unlessMissing)
    this.kept.hearDeletion(message.conversationId, message.id)
  }

  readonly markRead = async (id: string, messageId: string): Promise<void> => {
    const { conversations } = this.kept
    const before = conversations.get(id)
    await this.api.send('POST', path`/chats/${id}/read`, { body: { messageId } })
    const now = conversations.get(id)
    // The live line has told by now what is left. Without one it is asked for: a guess could hide what nobody has read.
    if (now?.unreadCount && now.unreadRevision === before?.unreadRevision) await this.conversation(id)
  }

  readonly tellTyping = (id: string): Promise<void> =>
    this.api.send('POST', path`/chats/${id}/typing`, { retry: false })
}

const pathOf = ({ conversationId, id }: ChatMessage) => path`/chats/${conversationId}/messages/${id}`

export const chatRepositoryProvider = provider(
  'chatRepository',
  ref => new ChatRepository(ref.watch(apiClientProvider), ref.watch(keptChatsProvider)),
)
