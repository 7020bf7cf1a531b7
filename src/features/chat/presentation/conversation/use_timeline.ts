import { useMemo } from 'react'
import { sessionUserIdProvider } from '@/core/auth/session'
import { useWatch } from '@/platform/container/react'
import type { ChatMessage } from '../../domain/chat_message'
import { chatTimeline } from '../../domain/chat_timeline'
import { correctionsProvider, waitingMessagesProvider } from '../writing/chat_outbox'
import { chatHistoryProvider } from './chat_history'

export interface Timeline {
  /** The oldest first. Undefined as long as there is nothing to show. */
  readonly rows: readonly ChatMessage[] | undefined
  /** The id of what the member has sent last, as long as it waits. */
  readonly justSent: string | undefined
  readonly error?: unknown
  /** Older ones are still to come. */
  readonly hasMore: boolean
  readonly loadMoreError?: unknown
  /** Surely no message is missing among the rows. */
  readonly isWhole: boolean
}

/** A conversation's messages: those that the service has, and those that wait to be sent. */
export function useTimeline(conversationId: string): Timeline {
  const myId = useWatch(sessionUserIdProvider) ?? ''
  const waiting = useWatch(waitingMessagesProvider(conversationId))
  const corrections = useWatch(correctionsProvider(conversationId))
  const { value, error, busy } = useWatch(chatHistoryProvider(conversationId))
  const items = value?.items
  const rows = useMemo(
    () => chatTimeline(myId, items ?? [], waiting, corrections),
    [myId, items, waiting, corrections],
  )
  const newest = rows.at(-1)
  return {
    justSent: newest?.status === 'sending' ? newest.id : undefined,
    // Messages that wait to be sent are shown also where nothing else is known yet.
    rows: items || rows.length > 0 ? rows : undefined,
    error,
    hasMore: value?.hasMore ?? true,
    loadMoreError: value ? value.loadMoreError : error,
    isWhole: !busy && error === undefined,
  }
}
