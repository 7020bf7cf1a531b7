/*
 * Shows one line for the message that another one answers, by looking its id up in the loaded
 * history of the conversation and wording it for the signed-in member.
 */
import { useCallback } from 'react'
import { sessionUserIdProvider } from '@/core/auth/session'
import { useLocalizations } from '@/core/l10n/react'
import type { Paged } from '@/core/network/page'
import type { Loaded } from '@/platform/container/container'
import { useWatch } from '@/platform/container/react'
import type { ChatMessage } from '../domain/chat_message'
import { chatHistoryProvider } from './chat_history'
import { messageLine } from './message_line'

/** What a message answers, as far as the conversation is loaded. */
export function QuotedLine({ conversationId, id }: { conversationId: string; id: string }) {
  const l10n = useLocalizations()
  const myId = useWatch(sessionUserIdProvider)
  // Gives undefined while nothing is loaded, and also when the id lies on a page that has not been
  // fetched. The line then stays empty.
  const find = useCallback(
    ({ value }: Loaded<Paged<ChatMessage>>) => value?.items.find(each => each.id === id),
    [id],
  )
  const quoted = useWatch(chatHistoryProvider(conversationId), find)
  return quoted && messageLine(l10n, quoted, myId)
}
