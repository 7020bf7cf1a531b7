/*
 * Lets a member answer a story with a tapped emoji or with written words. Both ways meet in put,
 * which adds a parcel to the outbox for the story's author. The draft lives in a provider keyed by
 * the story's id, not in this component, and the field shows it and writes back to it. Focus and
 * blur of the field tell the owner whether someone is typing.
 */
import { SendHorizontal } from 'lucide-react'
import { type PointerEvent, type ReactNode, useEffect, useEffectEvent, useRef } from 'react'
import { IconButton } from '@/app/widgets/button/icon_button'
import { useTakenText } from '@/app/widgets/fields/take_text'
import { useUserActions } from '@/core/errors/react'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { navigationLocationProvider } from '@/core/navigation/navigation_location'
import { ownOutboxProvider } from '@/core/outbox/own_outbox'
import { useOperations, useScope, useWatch } from '@/platform/container/react'
import { isRestOfDoubleTap } from '@/platform/touch/double_tap'
import type { Story } from '../../domain/story'
import { storyAnswerLimitsProvider } from '../../domain/story_limits'
import styles from './answer_bar.module.css'
import { storyAnswerParcels, storyAnswerWordsProvider } from './story_words'

const barTexts = texts({
  en: { hint: (name: string) => `Answer ${name}…`, send: 'Send' },
  ru: { hint: name => `Ответить ${name}…`, send: 'Отправить' },
})

/** For buttons beside the field: it keeps the focus when they are pressed, and the keyboard stays. */
const keepFocus = { onPointerDown: (event: PointerEvent) => event.preventDefault() }

/**
 * Each one is both the key of its button and the text that is sent, so none may appear twice.
 */
const reactions = ['❤️', '🔥', '😂', '😮', '😢', '👏']

interface AnswerBarProps {
  story: Story
  onTyping: (isTyping: boolean) => void
  /** Buttons beside the field. */
  children: ReactNode
}

/** A word or a heart for the author, which lands in the chat. */
export function AnswerBar({ story: { id, author }, onTyping, children }: AnswerBarProps) {
  const t = useTexts(barTexts)
  const scope = useScope()
  const outbox = useWatch(ownOutboxProvider)
  const { runUserAction } = useUserActions()
  const words = useOperations(storyAnswerWordsProvider(id))
  const { text: draft } = useWatch(storyAnswerWordsProvider(id))
  const { messageMax } = useWatch(storyAnswerLimitsProvider)
  const field = useRef<HTMLInputElement>(null)
  // The result is spread onto the input before onFocus and onBlur, so those two win over handlers
  // of the same name in it.
  const taken = useTakenText(field, { value: draft, onChanged: words.write, maxLength: messageMax })
  const stopTyping = useEffectEvent(() => onTyping(false))
  // A field that is removed while it has the focus need not report a blur, so leaving says it too.
  // Otherwise the owner could go on believing that someone types.
  useEffect(() => () => stopTyping(), [])

  // The page is read at the moment of sending, not while drawing.
  const put = (text: string) =>
    outbox.add(storyAnswerParcels, {
      storyId: id,
      authorId: author.id,
      text,
      page: scope.read(navigationLocationProvider),
    })
  const react = (emoji: string) => {
    // The second tap of a double tap would otherwise send another emoji.
    if (isRestOfDoubleTap()) return
    void runUserAction(() => put(emoji))
    // With an empty draft the keyboard has done its work and goes. A begun draft keeps the focus,
    // so the member can write on.
    if (draft === '') field.current?.blur()
  }
  const send = () => {
    // The button is hidden for a blank draft, but the Enter key still submits the form and gets
    // here. Three spaces send nothing.
    if (draft.trim() === '') return
    field.current?.blur()
    // The text comes from the words themselves, not from the draft of this render; " Hi " goes out
    // as "Hi".
    return runUserAction(() => words.send(({ text }) => put(text.trim())))
  }
  return (
    <>
      <div className={styles.reactions} data-high-controls {...keepFocus}>
        {reactions.map(emoji => (
          <button key={emoji} type="button" onClick={() => react(emoji)}>
            {emoji}
          </button>
        ))}
      </div>
      <div className={styles.line}>
        <form
          className={styles.answer}
          onSubmit={event => {
            // Without this the browser would submit the form itself and load a page.
            event.preventDefault()
            void send()
          }}
        >
          <input
            ref={field}
            aria-label={t.hint(author.displayName)}
            placeholder={t.hint(author.displayName)}
            enterKeyHint="send"
            autoCapitalize="none"
            autoComplete="off"
            {...taken}
            onFocus={() => onTyping(true)}
            onBlur={() => onTyping(false)}
          />
          {draft.trim() !== '' && (
            <IconButton icon={SendHorizontal} label={t.send} {...keepFocus} onClick={send} />
          )}
        </form>
        {children}
      </div>
    </>
  )
}
