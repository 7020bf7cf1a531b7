/*
 * Keeps the unread count of each conversation and adds them up for the app. A full fetch fills the
 * map, realtime changes replace single entries, and both go through newestOf, so the order in
 * which they arrive does not bring back an older count.
 */
import { accountValue } from '@/core/account_value'
import { LoadedValue } from '@/core/loaded_value'
import { realtimeEvents } from '@/core/realtime/realtime_events'
import { controllerProvider, provider } from '@/platform/container/container'
import { chatRepositoryProvider } from '../data/chat_repository'
import { type ChatUnread, readChatUnread } from '../domain/chat_unread'

const changesProvider = realtimeEvents<ChatUnread>('unreadMessageChanges', {
  'chat:updated': json => {
    const conversation = json.object('conversation')
    return readChatUnread(conversation, conversation.text('id'))
  },
})

type ByConversation = ReadonlyMap<string, ChatUnread>

export class UnreadMessages extends LoadedValue<ByConversation> {
  constructor(fetchAll: () => Promise<readonly ChatUnread[]>) {
    // Conversations that the fetch does not return drop out. For the others a newer known entry
    // survives the fetched one.
    super(async () => {
      const known = this.state.value
      return new Map((await fetchAll()).map(each => [each.conversationId, newestOf(each, known)]))
    })
  }

  /**
   * Sets the entry in a copy, leaving the previous map as it was.
   */
  hear(change: ChatUnread) {
    this.update(all => new Map(all).set(change.conversationId, newestOf(change, all)))
  }
}

function newestOf(one: ChatUnread, all: ByConversation | undefined): ChatUnread {
  const known = all?.get(one.conversationId)
  // Equal revisions keep the known entry. With 5 known, a 4 or 5 changes nothing and a 6 replaces
  // it.
  return known && known.unreadRevision >= one.unreadRevision ? known : one
}

const unreadMessagesProvider = controllerProvider('unreadMessages', ref => {
  const unread = new UnreadMessages(ref.watch(chatRepositoryProvider).unread)
  ref.onDispose(ref.watch(changesProvider).listen(change => unread.hear(change)))
  return accountValue(ref, unread)
})

/**
 * Counts as 0 until the first value is there.
 */
export const unreadMessageCountProvider = provider('unreadMessageCount', ref =>
  [...(ref.watch(unreadMessagesProvider).value?.values() ?? [])].reduce(
    (sum, { unreadCount }) => sum + unreadCount,
    0,
  ),
)
