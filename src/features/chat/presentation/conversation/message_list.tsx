/*
 * Draws a conversation's messages in one scrolling element, with the loading of older ones above
 * the rows. A new `sought` object leads to a message: a row that is drawn is scrolled to, for
 * another the list is made anew with its start there. A new `justSent` id jumps to the lower end.
 * The key handlers on the scroller and the focus stop right after it belong together, and both are
 * left out as long as there are no rows.
 */
import { memo, useCallback, useEffectEvent, useLayoutEffect, useMemo, useRef, useState } from 'react'
import type { ListStart } from '@/app/widgets/paged/held_place'
import { ListRest } from '@/app/widgets/paged/list_rest'
import { LoadMore } from '@/app/widgets/paged/load_more'
import { rowKeys, rowsEnd } from '@/app/widgets/paged/row_keys'
import { Rows } from '@/app/widgets/paged/rows'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import type { CallKind } from '@/features/calls/domain/call_record'
import { useStartCall } from '@/features/calls/presentation/use_start_call'
import { prefersStillness } from '@/platform/screen/motion'
import { type ChatMessage, isReadUpTo } from '../../domain/chat_message'
import { rowKeyOf } from '../../domain/chat_timeline'
import type { Conversation } from '../../domain/conversation'
import { MessageRow } from '../message/message_row'
import type { ChatHistory } from './chat_history'
import styles from './message_list.module.css'
import type { Timeline } from './use_timeline'
import type { SoughtMessage } from './use_way_to_message'

const listTexts = texts({ en: { messages: 'Messages' }, ru: { messages: 'Сообщения' } })

/** How many pixels above the screen are left when older messages are asked for. */
const ahead = 800

interface MessageListProps extends Pick<Timeline, 'justSent' | 'hasMore' | 'loadMoreError'> {
  rows: readonly ChatMessage[]
  conversation: Conversation
  peerName: string
  history: Pick<ChatHistory, 'loadMore' | 'retryMore'>
  edit: (message: ChatMessage) => void
  answer: (message: ChatMessage) => void
  show: (message: ChatMessage) => unknown
  sought: SoughtMessage | undefined
}

/** Opens at the newest message, at its lower end. */
export const MessageList = memo(function MessageList({
  rows,
  conversation,
  peerName,
  history,
  edit,
  answer,
  show,
  sought,
  justSent,
  hasMore,
  loadMoreError,
}: MessageListProps) {
  const t = useTexts(listTexts)
  const { canMessage, peer, peerLastReadMessageId } = conversation
  const startCall = useStartCall()
  // Null where the conversation has no peer to call. Kept between renders, since `row` below
  // depends on it and would else be a new function each time.
  const call = useMemo(() => (peer ? (kind: CallKind) => startCall(peer, kind) : null), [peer, startCall])
  // `isRead` is computed in here, so a new `peerLastReadMessageId` has to make a new function, or
  // the rows would go on showing the old mark.
  const row = useCallback(
    (message: ChatMessage) => (
      <MessageRow
        message={message}
        peerName={peerName}
        isRead={isReadUpTo(message.id, peerLastReadMessageId)}
        edit={canMessage ? edit : null}
        answer={canMessage ? answer : null}
        show={show}
        call={call}
      />
    ),
    [canMessage, call, peerName, peerLastReadMessageId, edit, answer, show],
  )

  const scroller = useRef<HTMLDivElement>(null)
  // `turn` goes up with each jump to a row that is not drawn, so that even a second jump to the
  // same message gives `Rows` a new key.
  const [opening, setOpening] = useState<{ start: ListStart; turn: number }>({ start: 'end', turn: 0 })
  // Reads the rows of the latest render without being a dependency of the effect below. Otherwise
  // each message that comes would lead back to the one sought before.
  const lead = useEffectEvent(({ id }: SoughtMessage) => {
    const place = rows.findIndex(each => each.id === id)
    if (place < 0) return
    // `aria-posinset` counts from 1 and `place` from 0: the row at index 4 is found as 5.
    const find = () => scroller.current?.querySelector(`:scope > ul > [aria-posinset="${place + 1}"]`)
    const row = find()
    if (row) rideTo(row)
    else setOpening({ start: { key: rowKeyOf(rows[place]!), growsAtEnd: true }, turn: opening.turn + 1 })
    // Looked up again in the next frame, since the row may by then belong to a new list. If it is
    // still not there, nothing lights up.
    requestAnimationFrame(() => find()?.animate({ opacity: [0.3, 1] }, 800))
  })
  // Depends on the object and not on its id: whoever asks for the same message twice is led there
  // twice.
  useLayoutEffect(() => {
    if (sought) lead(sought)
  }, [sought])

  useLayoutEffect(() => {
    // Who sends a message sees it, wherever they have been reading.
    if (justSent !== undefined) scroller.current!.scrollTop = scroller.current!.scrollHeight
  }, [justSent])

  const isEmpty = rows.length === 0
  return (
    <>
      {/* biome-ignore lint/a11y/useSemanticElements: there is nothing to fill in */}
      <div
        ref={scroller}
        role="group"
        className={styles.scroller}
        aria-label={t.messages}
        {...(!isEmpty && rowKeys.end)}
      >
        <LoadMore onEnd={() => history.loadMore()} within={ahead} shown={rows} />
        <ListRest hasMore={hasMore} error={loadMoreError} retry={() => history.retryMore()} />
        <Rows
          // A list reads `start` only once: to open elsewhere takes a new list.
          key={opening.turn}
          items={rows}
          keyOf={rowKeyOf}
          row={row}
          start={opening.start}
        />
      </div>
      {!isEmpty && <span {...rowsEnd} />}
    </>
  )
})

/** Scrolls a row to the middle of the screen. */
function rideTo(row: Element) {
  // The row lies in a `ul`, and that lies in the scroller, just as the selectors for
  // `aria-posinset` expect.
  const scroller = row.parentElement!.parentElement!
  // Compares the middles of both. With the scroller's at 400 and the row's at 150, it scrolls by
  // -250, which is upwards.
  const [here, wanted] = [scroller, row].map(each => {
    const { top, height } = each.getBoundingClientRect()
    return top + height / 2
  })
  scroller.scrollBy({ top: wanted! - here!, behavior: prefersStillness() ? 'instant' : 'smooth' })
}
