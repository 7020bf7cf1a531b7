/*
 * Builds the conversation list out of repository pages, the first page kept on the phone and live
 * events. Fetched rows and event rows both pass through newerConversation together with the row
 * already in the list, so neither source simply overwrites the other. Event rows are then put in
 * their place one at a time, while each page is sorted before it is handed over.
 */
import { accountList } from '@/core/paging/account_list'
import type { PagedController } from '@/core/paging/paged_controller'
import { relationNewsProvider } from '@/features/people/data/relations'
import { controllerProvider } from '@/platform/container/container'
import { chatEventsProvider } from '../data/chat_events'
import { chatRepositoryProvider } from '../data/chat_repository'
import { keptChatsProvider } from '../data/kept_chats'
import { type Conversation, compareConversations, newerConversation } from '../domain/conversation'

/** The member's conversations, the latest message first. */
export const chatsProvider = controllerProvider('chats', ref => {
  const chats = ref.watch(chatRepositoryProvider)
  const kept = ref.watch(keptChatsProvider)
  const list: PagedController<Conversation> = accountList<Conversation>(
    ref,
    {
      keyOf: ({ id }) => id,
      async fetchPage(cursor) {
        const page = await chats.conversations(cursor)
        const known = new Map(list.state.value?.items.map(each => [each.id, each]))
        const items = page.items.map(each => newerConversation(known.get(each.id), each))
        return { ...page, items: items.sort(compareConversations) }
      },
      keptFirstPage: async () => ({ items: await kept.conversations() }),
    },
    relationNewsProvider,
  )
  ref.onDispose(
    ref.watch(chatEventsProvider).listen(event => {
      if (event.kind !== 'conversation') return
      const { value } = list.state
      // With no value yet this is false, so an unloaded list never counts as complete.
      const isComplete = value !== undefined && value.nextCursor === undefined
      list.update(rows => withConversation(rows, event.conversation, isComplete))
    }),
  )
  return list
})

/** In its place; one that belongs to a part that is not loaded comes with that. */
function withConversation(
  rows: readonly Conversation[],
  news: Conversation,
  isComplete: boolean,
): readonly Conversation[] {
  const known = rows.find(({ id }) => id === news.id)
  const conversation = newerConversation(known, news)
  // Returning the same array leaves the list as it was.
  if (!conversation.lastMessage) return rows
  const others = rows.filter(each => each !== known)
  const place = others.findIndex(each => compareConversations(conversation, each) < 0)
  if (place >= 0) return others.toSpliced(place, 0, conversation)
  // Here it sorts after every loaded row. With rows A and B and a next cursor, an unknown
  // conversation older than B is left out, since others may belong between them; a known one stays
  // at the end instead of vanishing.
  return known || isComplete || rows.length === 0 ? [...others, conversation] : rows
}
