/*
 * Draws one line of the live chat and wraps it by its delivery state. The line itself, with name,
 * marks and words, is built once; then a failed line becomes a button that sends it again, one on
 * its way can be discarded by a long press, and any other opens the actions for its author and
 * message. Names mentioned in the words are looked up among the people of the stream and become
 * links where a link is allowed.
 */
import { CircleAlert, RotateCw, Trash2, Video } from 'lucide-react'
import { type CSSProperties, memo, type ReactNode, useRef } from 'react'
import { PremiumCommentFrame } from '@/app/widgets/avatar/premium_comment_frame'
import { UserAvatar } from '@/app/widgets/avatar/user_avatar'
import { useDialogs } from '@/app/widgets/dialogs/use_dialogs'
import { useLongPress } from '@/app/widgets/long_press/use_long_press'
import { tavoPlusTones } from '@/core/appearance/tavo_plus_color'
import { useUserActions } from '@/core/errors/react'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { ProfileLink } from '@/features/people/presentation/profile_link'
import { VerifiedMark } from '@/features/people/presentation/verified_badge'
import { useWatch } from '@/platform/container/react'
import type { ShownLiveMessage } from '../../domain/live_line'
import type { LiveChatMessage } from '../../domain/stream_details'
import { usePersonActions } from '../../order/presentation/use_person_actions'
import { chatNameColor } from '../domain/chat_name_color'
import { addresses, findMentions } from '../domain/live_mentions'
import styles from './live_chat.module.css'
import { liveLinesProvider, liveMentionUsersProvider } from './live_lines'

const rowTexts = texts({
  en: {
    host: 'Host',
    guest: 'On air with the host',
    notSent: 'Not sent. Tap to try again',
    sending: 'Sending…',
    sendAgain: 'Send again',
    delete: 'Delete',
  },
  ru: {
    host: 'Ведущий',
    guest: 'В эфире с ведущим',
    notSent: 'Не отправлено. Нажмите, чтобы повторить',
    sending: 'Отправляется…',
    sendAgain: 'Отправить ещё раз',
    delete: 'Удалить',
  },
})

interface LiveChatRowProps {
  message: ShownLiveMessage
  /** The author's place on stage. */
  place: 'host' | 'guest' | undefined
  /**
   * Compared with the mentions in the text, to mark a line that is meant for the member.
   */
  ownUsername: string | undefined
  /** A tap on a line offers all that the member can do about it, instead of only leading to its author. */
  acts: boolean
}

/**
 * The list draws all its rows again when anything in it changes. Since place and acts come in as
 * plain values, not as the guest list or the room, memo can skip each row whose message object and
 * other props are the same as before.
 */
export const LiveChatRow = memo(function LiveChatRow({
  message,
  place,
  ownUsername,
  acts,
}: LiveChatRowProps) {
  const t = useTexts(rowTexts)
  const { author, text, delivery } = message
  // A line that was not sent is a button as a whole, and can hold no links.
  const isLink = delivery !== 'failed'
  // Stays undefined without Tavo Plus, even if a commentHighlight is set. The frame, the avatar
  // and data-premium all hang on this one value.
  const highlight = author.hasTavoPlus ? (author.commentHighlight ?? 'gold') : undefined
  // The highlight goes before the place on stage: a host with a highlight of another tone gets
  // that tone, and only a host without any falls back to gold. Guests have no colour of their own
  // and get one from their id, like everybody else.
  const color = highlight
    ? tavoPlusTones[highlight].light
    : place === 'host'
      ? tavoPlusTones.gold.light
      : chatNameColor(author.id)
  // The data attributes are either true or undefined, because React would write a false out as the
  // text "false" and the attribute would still be there. Both 'sending' and 'failed' set
  // data-waiting. With acts the author's name is plain text, so that a tap on it belongs to the
  // line, while mentioned names stay links.
  const line = (
    <PremiumCommentFrame color={highlight} radius={10}>
      <p
        className={styles.row}
        data-meant={addresses(text, ownUsername) || undefined}
        data-premium={highlight && true}
        data-waiting={delivery && true}
      >
        {highlight && <UserAvatar user={author} size={21} />}
        {place && <Video size={14} color={color} role="img" aria-label={t[place]} />}
        <strong style={{ '--name': color } as CSSProperties}>
          {isLink && !acts ? (
            <ProfileLink user={author}>{author.displayName}</ProfileLink>
          ) : (
            <span>{author.displayName}</span>
          )}
          {author.isVerified && <VerifiedMark size={14} />}
        </strong>{' '}
        <Words message={message} isLink={isLink} />
        {delivery === 'failed' && (
          <span className={styles.not_sent}>
            {'\u00a0'}
            <CircleAlert size={14} color="var(--red)" role="img" aria-label={t.notSent} />
          </span>
        )}
      </p>
    </PremiumCommentFrame>
  )
  // Each state has its own component, so when the delivery changes React mounts the wrapper anew,
  // and its ref and long press start afresh with it.
  if (delivery === 'failed') return <Failed id={message.id}>{line}</Failed>
  if (delivery === 'sending') return <Sending id={message.id}>{line}</Sending>
  return <Said {...{ message, acts }}>{line}</Said>
})

interface WordsProps {
  message: ShownLiveMessage
  isLink: boolean
}

function Words({ message: { text, streamId }, isLink }: WordsProps) {
  const parts: ReactNode[] = []
  let at = 0
  for (const { start, end, query } of findMentions(text)) {
    const words = text.slice(start, end)
    parts.push(
      text.slice(at, start),
      <b key={start}>{isLink ? <Mentioned streamId={streamId} name={query} words={words} /> : words}</b>,
    )
    at = end
  }
  return (
    <span>
      {parts}
      {text.slice(at)}
    </span>
  )
}

interface MentionedProps {
  streamId: string
  name: string
  words: string
}

/** Leads to whoever is there by that name. */
function Mentioned({ streamId, name, words }: MentionedProps) {
  const user = useWatch(liveMentionUsersProvider(streamId), people =>
    people.find(each => each.username?.toLowerCase() === name.toLowerCase()),
  )
  // A name that nobody here bears stays as plain words, still bold.
  return user ? <ProfileLink user={user}>{words}</ProfileLink> : words
}

interface SaidProps {
  message: LiveChatMessage
  acts: boolean
  children: ReactNode
}

/** A line that was sent. A long press, or a tap, shows what can be done about it and about who said it. */
function Said({ message, acts, children }: SaidProps) {
  const act = usePersonActions(message.streamId)
  const row = useRef<HTMLDivElement>(null)
  // Shared by the long press and the button below, so both offer the same. The message goes along
  // with its author, since the actions may concern either.
  const open = () => void act(message.author, message)
  useLongPress(row, open)
  // Here only the long press opens the actions, and a tap is left to the links in the line.
  if (!acts)
    return (
      <div ref={row} data-stop>
        {children}
      </div>
    )
  // They name the button below, which has no content that a screen reader could read.
  const { author, text } = message
  return (
    <div ref={row} className={styles.said} data-stop>
      {children}
      {/* Beside the words, since names in them lead elsewhere. Keys open the same from the line itself. */}
      <button type="button" tabIndex={-1} aria-label={`${author.displayName} ${text}`} onClick={open} />
    </div>
  )
}

/** A line on its way can be taken back. */
function Sending({ id, children }: { id: string; children: ReactNode }) {
  const t = useTexts(rowTexts)
  const { showActionSheet } = useDialogs()
  const { runUserAction } = useUserActions()
  // The sheet hands the chosen function back as its value, and it is then called with the id
  // alone, so it must work when taken off its object. The same goes for both choices of a failed
  // line.
  const { discard } = useWatch(liveLinesProvider)
  const row = useRef<HTMLDivElement>(null)
  useLongPress(row, async () => {
    const act = await showActionSheet(t.sending, [
      { icon: Trash2, label: t.delete, value: discard, destructive: true },
    ])
    // Closing the sheet without a choice gives no function, and the line is left as it is.
    if (act) void runUserAction(() => act(id))
  })
  return (
    <div ref={row} data-stop>
      {children}
    </div>
  )
}

/** A line that was not sent: a tap sends it again. */
function Failed({ id, children }: { id: string; children: ReactNode }) {
  const t = useTexts(rowTexts)
  const { showActionSheet } = useDialogs()
  const { runUserAction } = useUserActions()
  const lines = useWatch(liveLinesProvider)
  const row = useRef<HTMLButtonElement>(null)
  // The tap can only send again, so this sheet is the one way here to delete a failed line.
  useLongPress(row, async () => {
    const act = await showActionSheet(t.notSent, [
      { icon: RotateCw, label: t.sendAgain, value: lines.sendAgain },
      { icon: Trash2, label: t.delete, value: lines.discard, destructive: true },
    ])
    if (act) void runUserAction(() => act(id))
  })
  return (
    <button
      ref={row}
      type="button"
      className={styles.pressed}
      data-stop
      onClick={() => void runUserAction(() => lines.sendAgain(id))}
    >
      {children}
    </button>
  )
}
