import { accountValue } from '@/core/account_value'
import type { Json } from '@/core/json'
import { LoadedValue } from '@/core/loaded_value'
import { path } from '@/core/network/api_path'
import { apiClientProvider } from '@/core/providers'
import { realtimeEvents } from '@/core/realtime/realtime_events'
import { controllerProvider, provider } from '@/platform/container/container'

export interface ChatUnread {
  readonly conversationId: string
  readonly unreadCount: number
  /** Grows with each change: of two, the greater one is the news. */
  readonly unreadRevision: number
}

const readCounts = (json: Json) => ({
  unreadCount: json.integer('unreadCount'),
  unreadRevision: json.integer('unreadRevision'),
})

const changesProvider = realtimeEvents<ChatUnread>('unreadMessageChanges', {
  'chat:updated': json => {
    const conversation = json.object('conversation')
    return { conversationId: conversation.text('id'), ...readCounts(conversation) }
  },
})

type ByConversation = ReadonlyMap<string, ChatUnread>

export class UnreadMessages extends LoadedValue<ByConversation> {
  constructor(fetchAll: () => Promise<readonly ChatUnread[]>) {
    super(async () => {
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
  return known && known.unreadRevision >= one.unreadRevision ? known : one
}

const unreadMessagesProvider = controllerProvider('unreadMessages', ref => {
  const api = ref.watch(apiClientProvider)
  const unread = new UnreadMessages(() =>
    api.getObject(path`/chats/unread`, json =>
      json.list('conversations', each => ({
        conversationId: each.text('conversationId'),
        ...readCounts(each),
      })),
    ),
  )
  ref.onDispose(ref.watch(changesProvider).listen(change => unread.hear(change)))
  return accountValue(ref, unread)
})

export const unreadMessageCountProvider = provider('unreadMessageCount', ref =>
  [...(ref.watch(unreadMessagesProvider).value?.values() ?? [])].reduce(
    (sum, { unreadCount }) => sum + unreadCount,
    0,
  ),
)
