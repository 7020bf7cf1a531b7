/*
 * Draws one message as a bubble: the sender's name, an optional quote, the content, a line with
 * time and delivery state, and a notice when sending failed. `MessageBubble` is the frame,
 * `Content` picks one form for the body, and `Shared` puts what is passed on or answered above the
 * words. These components keep no state of their own: what they show follows from the message and
 * the props.
 */
import { Check, CheckCheck, CircleAlert, Clock, type LucideIcon } from 'lucide-react'
import type { ReactNode, Ref } from 'react'
import { Spoken } from '@/app/widgets/spoken/spoken'
import { useHandler } from '@/core/errors/react'
import { useLocalizations, useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import type { CallKind } from '@/features/calls/domain/call_record'
import { chatPhotoLocation } from '../../chat_locations'
import { isBigEmojiText } from '../../domain/big_emoji'
import type { ChatMessage } from '../../domain/chat_message'
import { SharedLive } from '../sharing/shared_live'
import { SharedPost } from '../sharing/shared_post'
import { CallContent } from './call_content'
import { SentGif } from './chat_gif_image'
import styles from './message_bubble.module.css'
import { messageLine } from './message_line'
import { MessagePhoto } from './message_photo'
import { MessageText } from './message_text'
import { StoryAnswer } from './story_answer'

/**
 * `Status` finds its label here by the name of the state, so sending, sent, read and failed must
 * have the same keys as in `icons`.
 */
export const bubbleTexts = texts({
  en: {
    you: 'You',
    edited: 'edited',
    sending: 'Sending',
    sent: 'Sent',
    read: 'Read',
    failed: 'Not sent',
    retry: 'Tap to try again',
    retryUnknown: 'Not sent. Tap to try again',
  },
  ru: {
    you: 'Вы',
    edited: 'изм.',
    sending: 'Отправляется',
    sent: 'Отправлено',
    read: 'Прочитано',
    failed: 'Не отправлено',
    retry: 'Нажмите, чтобы повторить',
    retryUnknown: 'Не отправлено. Нажмите, чтобы повторить',
  },
})

interface MessageBubbleProps {
  ref?: Ref<HTMLDivElement>
  message: ChatMessage
  isMine: boolean
  peerName: string
  isRead: boolean
  /** Sends the message again. Null unless it was refused, and where another attempt can't help. */
  retry: (() => unknown) | null
  /** The message that it answers. */
  quote?: ReactNode
  /** What a tap on a call does. */
  call?: ((kind: CallKind) => unknown) | null | undefined
}

export function MessageBubble({
  ref,
  message,
  isMine,
  peerName,
  isRead,
  retry,
  quote,
  call,
}: MessageBubbleProps) {
  const l10n = useLocalizations()
  const t = l10n.of(bubbleTexts)
  // With a retry, the notice is a button, which names the failure if there is one and otherwise
  // says `retryUnknown`. Without a retry, a failure is plain text, and no failure means no notice.
  const again = useHandler(retry ?? undefined)
  const { failure, editedAt, createdAt, record, isCorrected } = message
  // A corrected message counts as sending, whatever its own status is. As the result is then not
  // 'sent', `isRead` can't turn it into 'read' either.
  const status = isCorrected ? 'sending' : message.status
  return (
    <div ref={ref} className={styles.bubble} data-stop data-mine={isMine || undefined}>
      <Spoken>{isMine ? t.you : peerName}: </Spoken>
      {quote && !message.deletedAt && <blockquote>{quote}</blockquote>}
      <Content message={message} isMine={isMine} call={call} />
      <p className={styles.meta}>
        <time>
          {editedAt && `${t.edited} `}
          {l10n.formatDateTime(createdAt)}
        </time>
        {isMine && !record && <Status status={status === 'sent' && isRead ? 'read' : status} />}
      </p>
      {again ? (
        <button type="button" className={styles.failure} onClick={again}>
          {failure ? `${t.failed}: ${failure.text(l10n)}\n${t.retry}` : t.retryUnknown}
        </button>
      ) : (
        failure && <p className={styles.failure}>{`${t.failed}: ${failure.text(l10n)}`}</p>
      )}
    </div>
  )
}

/**
 * The order of the tests decides. Deletion comes before all else, then a call, a photo and a GIF,
 * and each of these returns alone. Words are drawn only in the last branch, so text that comes
 * with a photo or a GIF doesn't appear in the bubble.
 */
function Content({ message, isMine, call }: Pick<MessageBubbleProps, 'message' | 'isMine' | 'call'>) {
  const l10n = useLocalizations()
  const { text, gif, photo, record, deletedAt, senderId } = message
  // No id is needed here: `messageLine` returns the text for a deleted message before ownership
  // plays a part.
  if (deletedAt) return <p className={styles.deleted}>{messageLine(l10n, message, undefined)}</p>
  // The call is outgoing when the viewer made it, and the sender of the message need not be the
  // caller. If the message is the peer's and `callerId` differs from `senderId`, then `false ===
  // false` gives true: the viewer called.
  if (record)
    return (
      <CallContent
        record={record}
        isOutgoing={isMine === (record.callerId === senderId)}
        onClick={call ? () => call(record.kind) : undefined}
      />
    )
  if (photo)
    return <MessagePhoto photo={photo} location={chatPhotoLocation(message.conversationId, message.id)} />
  if (gif) return <SentGif gif={gif} />
  return (
    <>
      <Shared message={message} isMine={isMine} />
      {text !== undefined && (
        <p className={styles.text} data-big={isBigEmojiText(text) || undefined}>
          <MessageText text={text} />
        </p>
      )}
    </>
  )
}

/** What the message passes on or answers, above its words. */
function Shared({ message, isMine }: { message: ChatMessage; isMine: boolean }) {
  // A shared stream counts as waiting until the status is 'sent', so also after a failure. For
  // other kinds the last line gives false, which React draws as nothing.
  const { kind, postId, live, story, status } = message
  if (kind === 'postShare') return <SharedPost id={postId} />
  if (kind === 'liveShare') return <SharedLive stream={live} isWaiting={status !== 'sent'} />
  return kind === 'storyReply' && <StoryAnswer story={story} isMine={isMine} />
}

/**
 * `satisfies` checks the icons but keeps the exact keys, and `Status` takes its type from them. A
 * state added here needs a label in both languages of `bubbleTexts`.
 */
const icons = {
  sending: Clock,
  sent: Check,
  read: CheckCheck,
  failed: CircleAlert,
} satisfies Record<string, LucideIcon>

function Status({ status }: { status: keyof typeof icons }) {
  const t = useTexts(bubbleTexts)
  const Icon = icons[status]
  return <Icon size={14} className={styles.status} data-status={status} role="img" aria-label={t[status]} />
}
