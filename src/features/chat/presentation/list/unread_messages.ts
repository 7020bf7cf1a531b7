/*
 * Keeps the unread count of each conversation and adds them up to one number. A fetch brings a
 * whole new map, a change among the kept chats replaces single entries, and in both cases the
 * higher `unreadRevision` wins. The sum is 0 as long as nothing is loaded.
 */
import { accountValue } from '@/core/values/account_value'
import { LoadedValue } from '@/core/values/loaded_value'
import { controllerProvider, provider } from '@/platform/container/container'
import { chatRepositoryProvider } from '../../data/chat_repository'
import { keptChatsProvider } from '../../data/kept_chats'
import type { ChatUnread } from '../../domain/chat_unread'

type ByConversation = ReadonlyMap<string, ChatUnread>

export class UnreadMessages extends LoadedValue<ByConversation> {
  constructor(fetchAll: () => Promise<readonly ChatUnread[]>) {
    super(async () => {
      // Only ids in the answer get into the new map, so a conversation that is gone drops out. For
      // the others, 3 unread at revision 7 stay when the answer says 2 at revision 6.
      const known = this.state.value
      return new Map((await fetchAll()).map(each => [each.conversationId, newestOf(each, known)]))
    })
  }

  hear(change: ChatUnread) {
    this.update(all => new Map(all).set(change.conversationId, newestOf(change, all)))
  }
}

function newestOf(one: ChatUnread, all: ByConversation | undefined): ChatUnread {
  const known = all?.get(one.conversationId)
  // On equal revisions the known one stays.
  return known && known.unreadRevision >= one.unreadRevision ? known : one
}

const unreadMessagesProvider = controllerProvider('unreadMessages', ref => {
  const unread = new UnreadMessages(ref.watch(chatRepositoryProvider).unread)
  const stop = ref.watch(keptChatsProvider).conversations.changed.listen(changed => {
    for (const { id, unreadCount, unreadRevision } of changed)
      unread.hear({ conversationId: id, unreadCount, unreadRevision })
  })
  ref.onDispose(stop)
  return accountValue(ref, unread)
})

export const unreadMessageCountProvider = provider('unreadMessageCount', ref =>
  [...(ref.watch(unreadMessagesProvider).value?.values() ?? [])].reduce(
    (sum, { unreadCount }) => sum + unreadCount,
    0,
  ),
)
