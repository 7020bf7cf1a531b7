import { accountValue } from '@/core/account_value'
import { LoadedValue } from '@/core/loaded_value'
import { relationNewsProvider } from '@/features/people/data/relations'
import { controllerFamily } from '@/platform/container/container'
import { chatEventsProvider } from '../data/chat_events'
import { chatRepositoryProvider } from '../data/chat_repository'
import { keptChatsProvider } from '../data/kept_chats'
import { type Conversation, newerConversation } from '../domain/conversation'

class CurrentConversation extends LoadedValue<Conversation> {
  constructor(fetch: () => Promise<Conversation>) {
    super(async () => newerConversation(this.state.value, await fetch()))
  }

  hear(news: Conversation) {
    this.update(known => newerConversation(known, news))
  }

  async loadKept(read: () => Promise<readonly Conversation[]>, id: string) {
    const kept = await read().catch(error => this.reportFailure(error))
    const conversation = kept?.find(each => each.id === id)
    if (conversation) this.showKept(conversation)
  }
}

/** What is known of a conversation besides its messages, by its id. */
export const conversationProvider = controllerFamily('conversation', (ref, id: string) => {
  const chats = ref.watch(chatRepositoryProvider)
  const conversation = new CurrentConversation(() => chats.conversation(id))
  const kept = ref.watch(keptChatsProvider)
  void conversation.loadKept(() => kept.conversations(), id)
  ref.onDispose(
    ref.watch(chatEventsProvider).listen(event => {
      if (event.kind === 'conversation' && event.conversationId === id) conversation.hear(event.conversation)
    }),
  )
  return accountValue(ref, conversation, relationNewsProvider)
})
