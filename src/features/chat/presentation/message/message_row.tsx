/*
 * Joins a bubble with what can be done to its message: a swipe to answer, a tap to send again, and
 * a sheet of actions on a long press. The handlers are built once per render and shared, so
 * `reply` serves both swipe and sheet, and `retry` both bubble and sheet. Unsent messages are
 * handled through the outbox by `clientMessageId`, sent ones through the history of their
 * conversation. The row is memoized, which helps only while the callbacks it is given stay the
 * same.
 */
import { Copy, Pencil, Reply, RotateCw, Trash2 } from 'lucide-react'
import { memo, useRef } from 'react'
import type { SheetAction } from '@/app/widgets/dialogs/action_sheet'
import { useDialogs } from '@/app/widgets/dialogs/use_dialogs'
import { useLongPress } from '@/app/widgets/long_press/use_long_press'
import { sessionUserIdProvider } from '@/core/auth/session'
import { useHandler } from '@/core/errors/react'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import type { CallKind } from '@/features/calls/domain/call_record'
import { useReport } from '@/features/moderation/presentation/use_report'
import { useOperations, useWatch } from '@/platform/container/react'
import { copyText } from '@/platform/files/clipboard'
import { type ChatMessage, canSendAgain } from '../../domain/chat_message'
import { chatHistoryProvider } from '../conversation/chat_history'
import { chatOutboxProvider } from '../writing/chat_outbox'
import { MessageBubble } from './message_bubble'
import { QuotedMessage } from './quoted_message'
import { SwipeToReply } from './swipe_to_reply'

const rowTexts = texts({
  en: {
    message: 'Message',
    reply: 'Reply',
    copy: 'Copy',
    edit: 'Edit',
    deleteForAll: 'Delete for everyone',
    deleteQuestion: {
      title: 'Delete message?',
      message: 'It will disappear for the other person too.',
      confirm: 'Delete',
    },
    sendAgain: 'Send again',
    delete: 'Delete',
  },
  ru: {
    message: 'Сообщение',
    reply: 'Ответить',
    copy: 'Копировать',
    edit: 'Изменить',
    deleteForAll: 'Удалить у всех',
    deleteQuestion: {
      title: 'Удалить сообщение?',
      message: 'Оно исчезнет и у собеседника.',
      confirm: 'Удалить',
    },
    sendAgain: 'Отправить ещё раз',
    delete: 'Удалить',
  },
})

interface MessageRowProps {
  message: ChatMessage
  peerName: string
  isRead: boolean
  /** Null where the member may not write; the same holds for `answer`. */
  edit: ((message: ChatMessage) => void) | null
  answer: ((message: ChatMessage) => void) | null
  /** Leads to a message that this one answers. */
  show: (message: ChatMessage) => unknown
  /** Null when nobody is there any more. */
  call: ((kind: CallKind) => unknown) | null
}

/**
 * The value of an action is the function to run once it is chosen.
 */
type Action = SheetAction<() => unknown>

/** A message, and what can be done with it: more than a tap does, when a finger rests on it. */
export const MessageRow = memo(function MessageRow({
  message,
  peerName,
  isRead,
  edit,
  answer,
  show,
  call,
}: MessageRowProps) {
  const t = useTexts(rowTexts)
  const { showActionSheet, showConfirmDialog } = useDialogs()
  const outbox = useWatch(chatOutboxProvider)
  const history = useOperations(chatHistoryProvider(message.conversationId))
  const report = useReport()
  const isMine = useWatch(sessionUserIdProvider) === message.senderId
  const { clientMessageId, status, text, gif, photo, replyToId } = message

  // Deleted messages and calls are not whole, even when sent: they get no reply, copy, edit,
  // delete or report.
  const isWhole = status === 'sent' && !message.deletedAt && !message.record
  // Null takes the reply out of the sheet and also turns the swipe off.
  const reply = isWhole && answer ? () => answer(message) : null
  const retry = canSendAgain(message) ? () => outbox.retry(clientMessageId) : null
  // The order of the pushes is the order in the sheet. One's own sent text, with `answer` and
  // `edit` given and no retry, gets reply, copy, edit and delete; the peer's gets reply, copy and
  // report.
  const actions: Action[] = []
  if (retry) actions.push({ icon: RotateCw, label: t.sendAgain, value: retry })
  // An unsent message is dropped from the outbox without a question, unlike the deletion for
  // everyone below.
  if (status !== 'sent') {
    const discard = () => outbox.discard(clientMessageId)
    actions.push({ icon: Trash2, label: t.delete, destructive: true, value: discard })
  } else if (isWhole) {
    if (reply) actions.push({ icon: Reply, label: t.reply, value: reply })
    // The bubble doesn't draw words that come with a GIF or a photo, so they count as none here,
    // and neither copy nor edit is offered for them.
    const words = gif || photo ? undefined : text
    if (words !== undefined) actions.push({ icon: Copy, label: t.copy, value: () => copyText(words) })
    if (isMine && words !== undefined && edit)
      actions.push({ icon: Pencil, label: t.edit, value: () => edit(message) })
    // A whole message gets exactly one of these two: deletion if it is one's own, a report if it
    // isn't.
    if (isMine)
      actions.push({
        icon: Trash2,
        label: t.deleteForAll,
        destructive: true,
        // The sheet has already given its answer when this runs; the history is touched only after
        // a yes to the second question.
        value: async () => {
          if (await showConfirmDialog(t.deleteQuestion)) await history.delete(message)
        },
      })
    else actions.push(report({ target: 'message', id: message.id, contextId: message.conversationId }))
  }

  const bubble = useRef<HTMLDivElement>(null)
  // At once, within the tap: phones neither copy nor open the keyboard later.
  const choose = useHandler(async () => (await showActionSheet(t.message, actions))?.())
  // With an empty list, as for a sent call without a retry, null is passed, so no empty sheet can
  // open. `useHandler` was given a function above, hence the assertion on `choose`.
  useLongPress(bubble, actions.length > 0 ? choose! : null)
  return (
    <SwipeToReply reply={reply}>
      <MessageBubble
        ref={bubble}
        message={message}
        isMine={isMine}
        peerName={peerName}
        isRead={isRead}
        quote={
          replyToId && <QuotedMessage conversationId={message.conversationId} id={replyToId} show={show} />
        }
        retry={retry}
        call={call}
      />
    </SwipeToReply>
  )
})
