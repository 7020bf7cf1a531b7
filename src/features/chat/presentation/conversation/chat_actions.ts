import { ApiException } from '@/core/network/api_exception'
import { provider } from '@/platform/container/container'
import { type ChatRepository, chatRepositoryProvider } from '../../data/chat_repository'
import type { Conversations } from '../../data/conversations'
import { keptChatsProvider } from '../../data/kept_chats'

class ChatActions {
  constructor(
    private readonly chats: ChatRepository,
    private readonly conversations: Conversations,
  ) {}

  /** The conversation with this member: one that the phone knows, or what the service finds or makes. */
  async directConversationId(userId: string): Promise<string> {
    const known = await this.conversations.find(({ peer }) => peer?.id === userId)
    return (known ?? (await this.chats.directConversation(userId))).id
  }

  /** The same, for something that is to be sent at once: who cannot be written to is told of here. */
  async writableConversationId(userId: string): Promise<string> {
    const known = await this.conversations.find(({ peer }) => peer?.id === userId)
    const { id, canMessage } = known?.canMessage ? known : await this.chats.directConversation(userId)
    if (!canMessage) throw new ApiException({ code: 'cannot_message' })
    return id
  }
}

export const chatActionsProvider = provider(
  'chatActions',
  ref => new ChatActions(ref.watch(chatRepositoryProvider), ref.watch(keptChatsProvider).conversations),
)
