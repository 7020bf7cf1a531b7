/*
 * Renders one line of the live chat: the author with their marks and colour, then the words with
 * mentions in bold, linked where the person is known. The row works out colour and mentions and
 * hands the text to a helper that cuts it into pieces. A message that could not be sent is wrapped
 * in a button that sends it again, with a long press offering deletion too.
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
import type { UserSummary } from '@/features/people/domain/user_summary'
import { ProfileLink } from '@/features/people/presentation/profile_link'
import { UserNameSpan } from '@/features/people/presentation/user_name'
import { useWatch } from '@/platform/container/react'
import { chatNameColor } from '../../domain/chat_name_color'
import type { ShownLiveMessage } from '../../domain/live_line'
import { findMentions } from '../../domain/live_mentions'
import { liveLinesProvider } from '../live_lines'
import styles from './live_chat.module.css'

const rowTexts = texts({
  en: {
    host: 'Host',
    guest: 'On air with the host',
    notSent: 'Not sent. Tap to try again',
    sendAgain: 'Send again',
    delete: 'Delete',
  },
  ru: {
    host: 'Ведущий',
    guest: 'В эфире с ведущим',
    notSent: 'Не отправлено. Нажмите, чтобы повторить',
    sendAgain: 'Отправить ещё раз',
    delete: 'Удалить',
  },
})

interface LiveChatRowProps {
  message: ShownLiveMessage
  /** Of the author, on stage. */
  place: 'host' | 'guest' | undefined
  ownUsername: string | undefined
  /** By their names, in small letters. */
  people: ReadonlyMap<string, UserSummary>
}

/**
 * The memo compares props by identity, so a new map of people renders the row again even if its
 * content is the same.
 */
export const LiveChatRow = memo(function LiveChatRow({
  message,
  place,
  ownUsername,
  people,
}: LiveChatRowProps) {
  const t = useTexts(rowTexts)
  const { author, text, delivery } = message
  const mentions = findMentions(text)
  // A member with Tavo+ who has chosen no highlight gets gold. Without Tavo+ a stored highlight is
  // ignored, and with it go the frame and the avatar.
  const highlight = author.hasTavoPlus ? (author.commentHighlight ?? 'gold') : undefined
  // The highlight goes before the gold of the host, and that before the colour derived from the
  // author's id. A host with a highlight of their own therefore keeps it.
  const color = highlight
    ? tavoPlusTones[highlight].light
    : place === 'host'
      ? tavoPlusTones.gold.light
      : chatNameColor(author.id)
  // Case does not matter. While the own username is unknown, the right side is undefined and
  // equals no mention.
  const isMeant = mentions.some(({ query }) => query.toLowerCase() === ownUsername?.toLowerCase())
  const line = (
    <PremiumCommentFrame color={highlight} radius={10}>
      <p
        className={styles.row}
        data-meant={isMeant || undefined}
        data-premium={highlight && true}
        data-waiting={delivery && true}
      >
        {highlight && <UserAvatar user={author} size={21} />}
        {place && <Video size={14} color={color} role="img" aria-label={t[place]} />}
        <strong style={{ '--name': color } as CSSProperties}>
          <UserNameSpan user={author} isLink />
        </strong>{' '}
        <Words text={text} mentions={mentions} people={people} />
        {delivery === 'failed' && (
          <CircleAlert size={14} color="var(--red)" role="img" aria-label={t.notSent} />
        )}
      </p>
    </PremiumCommentFrame>
  )
  // Only a failed message becomes a button; one still being sent has the waiting mark but cannot
  // be tapped.
  return delivery === 'failed' ? <Failed id={message.id}>{line}</Failed> : line
})

interface WordsProps extends Pick<LiveChatRowProps, 'people'> {
  text: string
  mentions: ReturnType<typeof findMentions>
}

function Words({ text, mentions, people }: WordsProps) {
  const parts: ReactNode[] = []
  let at = 0
  for (const { start, end, query } of mentions) {
    const words = text.slice(start, end)
    // The map is keyed in small letters, so the query is lowered too. Someone not in it stays bold
    // but gets no link.
    const user = people.get(query.toLowerCase())
    parts.push(
      text.slice(at, start),
      <b key={start}>{user ? <ProfileLink user={user}>{words}</ProfileLink> : words}</b>,
    )
    at = end
  }
  // The rest after the last mention; without mentions this is the whole text.
  return [...parts, text.slice(at)]
}

/** A tap sends it again. */
function Failed({ id, children }: { id: string; children: ReactNode }) {
  const t = useTexts(rowTexts)
  const { showActionSheet } = useDialogs()
  const { runUserAction } = useUserActions()
  const lines = useWatch(liveLinesProvider)
  const row = useRef<HTMLButtonElement>(null)
  useLongPress(row, async () => {
    // The sheet answers with the chosen function itself, which is then called with the id and
    // without its object. Dismissing the sheet must yield nothing for the check below to skip it.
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
      className={styles.failed}
      onClick={() => void runUserAction(() => lines.sendAgain(id))}
    >
      {children}
    </button>
  )
}
