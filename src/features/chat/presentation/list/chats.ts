import { accountList } from '@/core/paging/account_list'
import type { PagedController } from '@/core/paging/paged_controller'
import { relationNewsProvider } from '@/features/people/data/relations'
import { controllerProvider } from '@/platform/container/container'
import { chatRepositoryProvider } from '../../data/chat_repository'
import { keptChatsProvider } from '../../data/kept_chats'
import { type Conversation, compareConversations } from '../../domain/conversation'

/** The member's conversations, the latest message first. */
export const chatsProvider = controllerProvider('chats', ref => {
  const chats = ref.watch(chatRepositoryProvider)
  const { conversations } = ref.watch(keptChatsProvider)
  const list: PagedController<Conversation> = accountList<Conversation>(
    ref,
    {
      keyOf: ({ id }) => id,
      async fetchPage(cursor) {
        const page = await chats.conversations(cursor)
        return { ...page, items: page.items.toSorted(compareConversations) }
      },
      async keptFirstPage() {
        const items = await conversations.list()
        return items && { items }
      },
    },
    relationNewsProvider,
  )
  const stop = conversations.changed.listen(changed => {
    const { value } = list.state
    const isComplete = value !== undefined && value.nextCursor === undefined
    // Read each time that the change is made: it is made again to an answer on its way, which may bring older copies.
    const now = ({ id }: Conversation) => conversations.get(id)!
    list.update(rows => changed.reduce((rows, each) => withConversation(rows, now(each), isComplete), rows))
  })
  ref.onDispose(stop)
  return list
})

/** Puts a conversation in its place. One that belongs to a part that is not loaded comes with that. */
function withConversation(
  rows: readonly Conversation[],
  conversation: Conversation,
  isComplete: boolean,
): readonly Conversation[] {
  if (!conversation.lastMessage) return rows
  const others = rows.filter(({ id }) => id !== conversation.id)
  const isKnown = others.length < rows.length
  const place = others.findIndex(each => compareConversations(conversation, each) < 0)
  if (place >= 0) return others.toSpliced(place, 0, conversation)
  return isKnown || isComplete || rows.length === 0 ? [...others, conversation] : rows
}
