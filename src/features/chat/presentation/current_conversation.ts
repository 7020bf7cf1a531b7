/*
 * Holds one conversation by its id, joined from the repository's answer, the kept copy and the
 * later changes of the kept chats. The kept copy is loaded on the side: the provider does not wait
 * for it before it returns.
 */
import { accountValue } from '@/core/account_value'
import { LoadedValue } from '@/core/loaded_value'
import { relationNewsProvider } from '@/features/people/data/relations'
import { controllerFamily } from '@/platform/container/container'
import { chatRepositoryProvider } from '../data/chat_repository'
import type { Conversations } from '../data/conversations'
import { keptChatsProvider } from '../data/kept_chats'
import type { Conversation } from '../domain/conversation'

class CurrentConversation extends LoadedValue<Conversation> {
  async loadKept(conversations: Conversations, id: string) {
    // The look-up by id comes only after `all()` is done. An id that is not known even then shows
    // nothing.
    await conversations.all()
    const known = conversations.get(id)
    if (known) this.showKept(known)
  }
}

/** What is known of a conversation besides its messages, by its id. */
export const conversationProvider = controllerFamily('conversation', (ref, id: string) => {
  const chats = ref.watch(chatRepositoryProvider)
  const { conversations } = ref.watch(keptChatsProvider)
  const conversation = new CurrentConversation(() => chats.conversation(id))
  void conversation.loadKept(conversations, id)
  const stop = conversations.changed.listen(changed => {
    // One event can name several conversations, and those with another id are passed over.
    if (changed.some(each => each.id === id)) conversation.update(() => conversations.get(id)!)
  })
  ref.onDispose(stop)
  return accountValue(ref, conversation, relationNewsProvider)
})
