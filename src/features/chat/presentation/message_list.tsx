/*
 * Draws a conversation as one scroller: a loader for older messages on top, then an error with a
 * retry or a spinner, then the rows. The loader and the retry both call the history that is passed
 * in, while the rows and the paging state come in as props. Nothing is stored here, so what is
 * shown follows the props alone.
 */
import { memo, useCallback } from 'react'
import { Spinner } from '@/app/widgets/button/button'
import { LoadMore } from '@/app/widgets/paged/load_more'
import { Rows } from '@/app/widgets/paged/rows'
import { ErrorRetry } from '@/app/widgets/states/states'
import type { ChatMessage } from '../domain/chat_message'
import { rowKeyOf } from '../domain/chat_timeline'
import type { Conversation } from '../domain/conversation'
import type { ChatHistory } from './chat_history'
import styles from './message_list.module.css'
import { MessageRow } from './message_row'
import type { Timeline } from './use_timeline'

/** How many pixels above the screen are left when older messages are asked for. */
const ahead = 800

interface MessageListProps extends Pick<Timeline, 'hasMore' | 'loadMoreError'> {
  rows: readonly ChatMessage[]
  conversation: Conversation
  history: Pick<ChatHistory, 'loadMore' | 'retryMore'>
  edit: (message: ChatMessage) => void
}

/** Opens at the newest message, at its lower end. */
export const MessageList = memo(function MessageList({
  rows,
  conversation,
  history,
  edit,
  hasMore,
  loadMoreError,
}: MessageListProps) {
  const { canMessage, peerLastReadMessageId } = conversation
  // Stays the same function until one of its three values changes. Where the member can't message,
  // rows get null in place of edit.
  const row = useCallback(
    (message: ChatMessage) => (
      <MessageRow message={message} readUpTo={peerLastReadMessageId} edit={canMessage ? edit : null} />
    ),
    [canMessage, peerLastReadMessageId, edit],
  )
  // An error wins over hasMore: after a failed load the retry stands where the spinner was,
  // although older messages remain.
  return (
    <div className={styles.scroller}>
      <LoadMore onEnd={() => history.loadMore()} within={ahead} shown={rows} />
      {loadMoreError !== undefined ? (
        <ErrorRetry error={loadMoreError} onRetry={() => history.retryMore()} />
      ) : (
        hasMore && (
          <div className={styles.more}>
            <Spinner size={28} stroke={2.5} />
          </div>
        )
      )}
      <Rows items={rows} keyOf={rowKeyOf} row={row} start="end" />
    </div>
  )
})
