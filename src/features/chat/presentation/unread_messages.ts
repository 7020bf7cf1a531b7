import { sessionUserIdProvider } from '@/core/auth/session'
import type { Json } from '@/core/json'
import { path } from '@/core/network/api_path'
import { apiClientProvider } from '@/core/providers'
import { catchUpProvider } from '@/core/realtime/catch_up'
import { realtimeEvents } from '@/core/realtime/realtime_events'
import { RefreshQueue } from '@/core/refresh_queue'
import { Controller, controllerProvider, provider } from '@/platform/container/container'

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

export class UnreadMessages extends Controller<ByConversation> {
  readonly #fetchAll: () => Promise<readonly ChatUnread[]>
  readonly #queue = new RefreshQueue(() => this.#load())
  /** Since the running request was sent: its answer may not know of them. */
  #changed = new Set<string>()

  constructor(fetchAll: () => Promise<readonly ChatUnread[]>) {
    super(new Map())
    this.#fetchAll = fetchAll
  }

  hear(change: ChatUnread) {
    this.#changed.add(change.conversationId)
    this.state = withNewest(this.state, change)
  }

  async refresh() {
    await this.#queue.request().catch(error => this.reportFailure(error))
  }

  async #load() {
    this.#changed = new Set()
    const fetched = await this.#fetchAll()
    if (!this.isCurrent) return
    const ids = new Set([...fetched.map(each => each.conversationId), ...this.#changed])
    const known = [...this.state.values()].filter(each => ids.has(each.conversationId))
    this.state = [...fetched, ...known].reduce(withNewest, new Map())
  }
}

function withNewest(all: ByConversation, one: ChatUnread): ByConversation {
  const known = all.get(one.conversationId)
  return known && known.unreadRevision >= one.unreadRevision ? all : new Map(all).set(one.conversationId, one)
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
  if (ref.watch(sessionUserIdProvider) === undefined) return unread
  ref.onDispose(ref.watch(changesProvider).listen(change => unread.hear(change)))
  ref.listen(catchUpProvider, () => unread.refresh())
  void unread.refresh()
  return unread
})

export const unreadMessageCountProvider = provider('unreadMessageCount', ref =>
  [...ref.watch(unreadMessagesProvider).values()].reduce((sum, { unreadCount }) => sum + unreadCount, 0),
)
