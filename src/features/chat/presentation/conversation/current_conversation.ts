/*
 * Holds one conversation by its id, fed from three sides: the repository's answer, the copy among
 * the kept chats, and those changes of the kept chats that name this id. The listening ends when
 * the provider is disposed of.
 */
import { accountValue } from '@/core/values/account_value'
import { LoadedValue } from '@/core/values/loaded_value'
import { relationNewsProvider } from '@/features/people/data/relations'
import { controllerFamily } from '@/platform/container/container'
import { chatRepositoryProvider } from '../../data/chat_repository'
import { keptChatsProvider } from '../../data/kept_chats'
import type { Conversation } from '../../domain/conversation'

/** What is known of a conversation besides its messages, by its id. */
export const conversationProvider = controllerFamily('conversation', (ref, id: string) => {
  const chats = ref.watch(chatRepositoryProvider)
  const { conversations } = ref.watch(keptChatsProvider)
  const conversation = new LoadedValue<Conversation>(() => chats.conversation(id))
  void conversation.showKept(() => conversations.find(each => each.id === id))
  // The record is read within the change rather than taken from `changed`, so whenever the change
  // is made, it gives what is kept at that moment.
  const stop = conversations.changed.listen(changed => {
    if (changed.some(each => each.id === id)) conversation.update(() => conversations.get(id)!)
  })
  ref.onDispose(stop)
  return accountValue(ref, conversation, relationNewsProvider)
})
