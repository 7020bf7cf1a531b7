/*
 * Lets the viewer answer a story with typed text or a single emoji. Both go through `send`, which
 * allows one request at a time and keeps an id for the text until it has arrived. While the field
 * has the focus, the parent is told through `onTyping`. After a success the bar gives feedback and
 * tidies up the draft and focus, but after a failure both stay for another try.
 */
import { SendHorizontal } from 'lucide-react'
import { type PointerEvent, type ReactNode, useEffect, useEffectEvent, useRef, useState } from 'react'
import { IconButton } from '@/app/widgets/button/icon_button'
import { useUserActions } from '@/core/errors/react'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { useWatch } from '@/platform/container/react'
import type { Story } from '../domain/story'
import styles from './answer_bar.module.css'
import { storyActionsProvider } from './story_actions'

const barTexts = texts({
  en: { hint: (name: string) => `Answer ${name}…`, send: 'Send', sent: 'Sent to the chat' },
  ru: { hint: name => `Ответить ${name}…`, send: 'Отправить', sent: 'Отправлено в чат' },
})

/** The field keeps the focus, and the phone its keyboard. */
const keepFocus = { onPointerDown: (event: PointerEvent) => event.preventDefault() }

/**
 * Each emoji is itself the text that is sent, and also the React key, so none may stand here
 * twice.
 */
const reactions = ['❤️', '🔥', '😂', '😮', '😢', '👏']

interface AnswerBarProps {
  story: Story
  onTyping: (isTyping: boolean) => void
  /** Stands beside the field. */
  children: ReactNode
}

/** A word or a heart for the author, which lands in the chat. */
export function AnswerBar({ story: { id, author }, onTyping, children }: AnswerBarProps) {
  const t = useTexts(barTexts)
  const { answer } = useWatch(storyActionsProvider)
  const { runUserAction, showFeedback } = useUserActions()
  const [draft, setDraft] = useState('')
  const [isSending, setIsSending] = useState(false)
  const field = useRef<HTMLInputElement>(null)
  /** What may have arrived although its answer did not is sent again under the same id. */
  const attempt = useRef({ id: '', text: '' })
  // An effect event sees the latest `onTyping`, though the effect below runs only once. On unmount
  // it reports the end of typing, because a field that is removed may not send a blur.
  const stopTyping = useEffectEvent(() => onTyping(false))
  useEffect(() => () => stopTyping(), [])

  const send = async (text: string, isDraft: boolean) => {
    // Submitting the form with Enter doesn't pass through a disabled button, so the check for a
    // running request is needed here too. Callers trim the draft, so one of mere spaces is empty.
    if (text === '' || isSending) return
    // If "hi" fails and is sent again, it keeps its id. Once it is changed to "hi!", it is another
    // message and gets a new one.
    if (attempt.current.text !== text) attempt.current = { id: crypto.randomUUID(), text }
    setIsSending(true)
    const isSent = await runUserAction(() => answer(id, text, attempt.current.id))
    setIsSending(false)
    if (!isSent) return
    // Forgotten after a success, or a second ❤️ sent on purpose would carry the id of the first.
    attempt.current = { id: '', text: '' }
    void showFeedback(t.sent)
    // The draft can change while the request runs. It is cleared only if it is still what was
    // sent, so newly typed words stay.
    if (isDraft) setDraft(now => (now.trim() === text ? '' : now))
    // An emoji leaves the focus alone if a draft had been begun when it was tapped, so that the
    // writing can go on.
    if (isDraft || draft === '') field.current?.blur()
  }
  return (
    <>
      <div className={styles.reactions} data-high-controls {...keepFocus}>
        {reactions.map(emoji => (
          <button key={emoji} type="button" disabled={isSending} onClick={() => void send(emoji, false)}>
            {emoji}
          </button>
        ))}
      </div>
      <div className={styles.line}>
        <form
          className={styles.answer}
          onSubmit={event => {
            // Keeps the browser from submitting the form itself, which would load the page anew.
            event.preventDefault()
            void send(draft.trim(), true)
          }}
        >
          <input
            ref={field}
            aria-label={t.hint(author.displayName)}
            placeholder={t.hint(author.displayName)}
            enterKeyHint="send"
            autoComplete="off"
            value={draft}
            onChange={event => setDraft(event.target.value)}
            onFocus={() => onTyping(true)}
            onBlur={() => onTyping(false)}
          />
          {draft.trim() !== '' && (
            <IconButton
              icon={SendHorizontal}
              label={t.send}
              disabled={isSending}
              {...keepFocus}
              onClick={() => send(draft.trim(), true)}
            />
          )}
        </form>
        {children}
      </div>
    </>
  )
}
