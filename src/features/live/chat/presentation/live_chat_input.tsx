import { Send } from 'lucide-react'
import {
  type KeyboardEvent,
  type PointerEvent,
  useEffect,
  useEffectEvent,
  useLayoutEffect,
  useRef,
  useState,
} from 'react'
import { flushSync } from 'react-dom'
import { IconButton } from '@/app/widgets/button/icon_button'
import { LetterCount } from '@/app/widgets/fields/letter_count'
import { useTakenText } from '@/app/widgets/fields/take_text'
import { oneStop } from '@/app/widgets/layout/one_stop'
import { sessionUserIdProvider } from '@/core/auth/session'
import { useUserActions } from '@/core/errors/react'
import { useLocalizations } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { formatHourMinute } from '@/core/l10n/time_formats'
import { isLonger } from '@/core/letters'
import { serviceClockProvider } from '@/core/network/service_clock'
import { useOperations, useWatch } from '@/platform/container/react'
import { useLife } from '@/platform/navigation/use_page'
import { whenKeyboardCloses } from '@/platform/screen/keyboard'
import { liveLimitsProvider } from '../../domain/live_limits'
import { addressedProvider } from '../../order/presentation/use_person_actions'
import { liveMuteProvider } from '../../presentation/live_room'
import { findMentionAt, insertMention, type Selected } from '../domain/live_mentions'
import styles from './live_chat.module.css'
import { liveLinesProvider, liveMentionUsersProvider, liveWordsProvider } from './live_lines'

const inputTexts = texts({
  en: {
    hint: 'Say something…',
    send: 'Send',
    nobody: 'No matching participant in this chat',
    tooLong: 'Not enough space for the mention. Shorten your message.',
    muted: "You can't write in the chat to the end of the stream",
    mutedUntil: (time: string) => `You can't write in the chat until ${time}`,
  },
  ru: {
    hint: 'Написать в чат…',
    send: 'Отправить',
    nobody: 'Участник не найден в текущем чате',
    tooLong: 'Для обращения не хватает места. Сократите сообщение.',
    muted: 'Вы не можете писать в чат до конца эфира',
    mutedUntil: time => `Вы не можете писать в чат до ${time}`,
  },
})

const quick = ['❤️', '🙌', '🔥', '👏', '😢', '😍', '😮', '😂']
const mostNames = 5

/** For buttons beside the field: it keeps the focus, and the phone its keyboard. */
export const keepFocus = { onPointerDown: (event: PointerEvent) => event.preventDefault() }

const isToday = (time: Date) => time.toDateString() === new Date().toDateString()

interface LiveChatInputProps {
  streamId: string
  /** The other controls make room then. */
  onTyping: (isTyping: boolean) => void
}

export function LiveChatInput({ streamId, onTyping }: LiveChatInputProps) {
  const l10n = useLocalizations()
  const t = l10n.of(inputTexts)
  const mute = useWatch(liveMuteProvider(streamId))
  const clock = useWatch(serviceClockProvider)
  if (!mute) return <Field streamId={streamId} onTyping={onTyping} />
  const until = mute.until && clock.here(mute.until)
  // Moderators may want days of silence.
  const time = until && (isToday(until) ? formatHourMinute(until) : l10n.formatDateTime(until))
  return <p className={styles.muted}>{time ? t.mutedUntil(time) : t.muted}</p>
}

function Field({ streamId, onTyping }: LiveChatInputProps) {
  const t = useLocalizations().of(inputTexts)
  const { showFeedback } = useUserActions()
  const { chatMax } = useWatch(liveLimitsProvider)
  const { text } = useWatch(liveWordsProvider(streamId))
  const words = useOperations(liveWordsProvider(streamId))
  const lines = useWatch(liveLinesProvider)
  const field = useRef<HTMLInputElement>(null)
  const [cursor, setCursor] = useState<number>()
  const [isTyping, setTyping] = useState(false)
  /** Where the cursor goes after a text that was put in by a tap. */
  const next = useRef<number>(undefined)
  useLayoutEffect(() => {
    if (next.current === undefined) return
    field.current?.setSelectionRange(next.current, next.current)
    setCursor(next.current)
    next.current = undefined
  })
  const mention = isTyping && cursor !== undefined ? findMentionAt(text, cursor) : undefined

  const put = (change: (selected: Selected) => Selected): boolean => {
    const { selectionStart, selectionEnd } = field.current!
    const end = selectionEnd ?? text.length
    // Who has come to a button by the Tab key has selected the whole text on the way: it must not be replaced.
    const start = field.current!.matches(':focus') ? (selectionStart ?? end) : end
    const changed = change({ text, start, end })
    if (isLonger(changed.text, chatMax)) return false
    next.current = changed.end
    words.write(changed.text)
    return true
  }
  const add = (emoji: string) =>
    put(({ text, start, end }) => {
      const cursor = start + emoji.length
      return { text: text.slice(0, start) + emoji + text.slice(end), start: cursor, end: cursor }
    })
  const address = (username: string) => {
    if (!put(selected => insertMention(selected, username))) void showFeedback(t.tooLong)
  }
  const addressed = useWatch(addressedProvider(streamId))
  const { isPainted } = useLife()
  const begin = useEffectEvent((username: string) => {
    // Another page with the same chat may lie below, and hears this, too.
    if (!isPainted) return
    // Phones open the keyboard only within the tap, and this page is out of reach until its sheet has gone.
    flushSync(() => address(username))
    field.current!.focus()
  })
  useEffect(() => addressed.listen(username => begin(username)), [addressed])
  const isTooLong = isLonger(text, chatMax)
  const send = async () => isTooLong || words.send(({ text }) => lines.say(streamId, text.trim()))
  const follow = () => {
    const { selectionStart, selectionEnd } = field.current!
    // Who has selected something writes no name there.
    setCursor(selectionStart === selectionEnd ? (selectionStart ?? undefined) : undefined)
  }
  const write = (text: string) => {
    words.write(text)
    follow()
  }
  const taken = useTakenText(field, { value: text, onChanged: write, maxLength: chatMax })
  const type = (now: boolean) => {
    setTyping(now)
    onTyping(now)
  }
  /** The controls that have made room are back before the browser looks for the next one: it would else find none. */
  const leaveByKey = ({ key, shiftKey }: KeyboardEvent) => {
    if (key === 'Tab' && !shiftKey) flushSync(() => type(false))
  }
  useEffect(() => (isTyping ? whenKeyboardCloses(() => field.current!.blur()) : undefined), [isTyping])
  // A field that is taken away does not tell that it has lost the focus.
  useEffect(() => () => onTyping(false), [onTyping])
  return (
    // Emoji and names stay while the focus moves from the field to them.
    <form
      className={styles.writing}
      onFocus={() => type(true)}
      onBlur={({ currentTarget, relatedTarget }) => currentTarget.contains(relatedTarget) || type(false)}
      onSubmit={event => {
        event.preventDefault()
        void send()
      }}
    >
      {isTyping && !mention && <QuickEmoji add={add} />}
      {mention && <Names streamId={streamId} query={mention.query} nobody={t.nobody} choose={address} />}
      <div className={styles.field}>
        <input
          ref={field}
          aria-label={t.hint}
          placeholder={t.hint}
          enterKeyHint="send"
          autoComplete="off"
          {...taken}
          onSelect={follow}
        />
        <LetterCount text={text} longest={chatMax} />
        {isTyping && (
          <IconButton
            icon={Send}
            label={t.send}
            disabled={isTooLong}
            {...keepFocus}
            onClick={send}
            onKeyDown={leaveByKey}
          />
        )}
      </div>
    </form>
  )
}

function QuickEmoji({ add }: { add: (emoji: string) => void }) {
  const row = useRef<HTMLDivElement>(null)
  // The lines of the chat come before them, for whoever goes back from the field.
  useEffect(() => oneStop(row.current!), [])
  return (
    <div ref={row} className={styles.quick} {...keepFocus}>
      {quick.map(emoji => (
        <button key={emoji} type="button" onClick={() => add(emoji)}>
          {emoji}
        </button>
      ))}
    </div>
  )
}

interface NamesProps {
  streamId: string
  query: string
  nobody: string
  choose: (username: string) => void
}

/** The members whose names begin with what was written after the @. */
function Names({ streamId, query, nobody, choose }: NamesProps) {
  const people = useWatch(liveMentionUsersProvider(streamId))
  const myId = useWatch(sessionUserIdProvider)
  const names = people
    .filter(({ id }) => id !== myId)
    .flatMap(({ username }) => (username?.toLowerCase().startsWith(query.toLowerCase()) ? username : []))
    .slice(0, mostNames)
  if (names.length === 0) return <p className={styles.nobody}>{nobody}</p>
  return (
    <div className={styles.names} {...keepFocus}>
      {names.map(name => (
        <button key={name} type="button" onClick={() => choose(name)}>
          @{name}
        </button>
      ))}
    </div>
  )
}
