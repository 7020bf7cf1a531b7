/*
 * Shows the people tagged in a story and, below them, either the owner's buttons or a bar for
 * answering. `story.own` decides between the two. In the answer bar, reactions and typed text go
 * through the same `send`, which lets one answer out at a time and keeps its id for a repeat.
 * Focus in the field is reported through `onTyping`, so the parent knows when the member is
 * writing.
 */
import { BookmarkCheck, BookmarkPlus, SendHorizontal, Trash2 } from 'lucide-react'
import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { IconButton } from '@/app/widgets/button/icon_button'
import { useDialogs } from '@/app/widgets/dialogs/use_dialogs'
import { useUserActions } from '@/core/errors/react'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { UserName } from '@/features/people/presentation/user_name'
import { useWatch } from '@/platform/container/react'
import type { Story } from '../domain/story'
import { HighlightPicker } from './highlight_picker_sheet'
import { storyActionsProvider } from './story_actions'
import styles from './story_footer.module.css'

const footerTexts = texts({
  en: {
    hint: (name: string) => `Answer ${name}…`,
    send: 'Send',
    sent: 'Sent to the chat',
    keep: 'Highlight',
    delete: 'Delete',
    deleteQuestion: { title: 'Delete story?', confirm: 'Delete' },
    fromHighlights: 'It will also be removed from your highlights.',
  },
  ru: {
    hint: name => `Ответить ${name}…`,
    send: 'Отправить',
    sent: 'Отправлено в чат',
    keep: 'В подборку',
    delete: 'Удалить',
    deleteQuestion: { title: 'Удалить историю?', confirm: 'Удалить' },
    fromHighlights: 'Она пропадёт и из подборок.',
  },
})

const reactions = ['❤️', '🔥', '😂', '😮', '😢', '👏']

interface StoryFooterProps {
  story: Story
  onTyping: (isTyping: boolean) => void
}

/** Who is in it, and what one can say about it, or do with one's own. */
export function StoryFooter({ story, onTyping }: StoryFooterProps) {
  const t = useTexts(footerTexts)
  const actions = useWatch(storyActionsProvider)
  const { showAppSheet, showConfirmDialog } = useDialogs()
  const keep = () => showAppSheet(() => <HighlightPicker story={story} />)
  const remove = async () => {
    // The warning about highlights is added only when the story is in at least one; with none, the
    // question stands without a message.
    const message = story.own?.highlightIds.length ? { message: t.fromHighlights } : {}
    if (await showConfirmDialog({ ...t.deleteQuestion, ...message })) await actions.delete(story)
  }
  return (
    <div className={styles.footer}>
      {story.tags.length > 0 && (
        <div className={styles.tags}>
          {story.tags.map(user => (
            <UserName key={user.id} user={user} text={`@${user.username ?? user.displayName}`} />
          ))}
        </div>
      )}
      {story.own ? (
        <div className={styles.own}>
          <IconButton
            icon={story.own.highlightIds.length > 0 ? BookmarkCheck : BookmarkPlus}
            label={t.keep}
            onClick={keep}
          />
          <IconButton icon={Trash2} label={t.delete} onClick={remove} />
        </div>
      ) : (
        <AnswerBar story={story} onTyping={onTyping} />
      )}
    </div>
  )
}

function AnswerBar({ story: { id, author }, onTyping }: StoryFooterProps) {
  const t = useTexts(footerTexts)
  const { answer } = useWatch(storyActionsProvider)
  const { runUserAction, showFeedback } = useUserActions()
  const [draft, setDraft] = useState('')
  const [isSending, setIsSending] = useState(false)
  const field = useRef<HTMLInputElement>(null)
  /** What may have arrived although its answer did not is sent again under the same id. */
  const attempt = useRef({ id: '', text: '' })
  // Calls the `onTyping` of the latest render, so the effect below needs no dependencies and
  // doesn't run again when the parent passes a new function.
  const stopTyping = useEffectEvent(() => onTyping(false))
  // If the bar goes away while the field has focus, this cleanup still reports that the typing is
  // over.
  useEffect(() => () => stopTyping(), [])

  const send = async (text: string, isDraft: boolean) => {
    // The field stays enabled during sending, so Enter can still submit the form; this check stops
    // a second answer.
    if (text === '' || isSending) return
    // "Hi" that failed and is sent again keeps its id, while "Hi!" gets a new one.
    if (attempt.current.text !== text) attempt.current = { id: crypto.randomUUID(), text }
    setIsSending(true)
    const isSent = await runUserAction(() => answer(id, text, attempt.current.id))
    setIsSending(false)
    // After a failure the draft and the attempt stay, ready for a repeat.
    if (!isSent) return
    // Forgotten after success, so that the same text sent again is a new answer: 🔥 tapped twice in
    // turn gets two ids.
    attempt.current = { id: '', text: '' }
    void showFeedback(t.sent)
    // The draft is cleared only if it is still what was sent. If "Hi" went out and the field says
    // "Hi there" by now, the longer text stays.
    if (isDraft) setDraft(now => (now.trim() === text ? '' : now))
    // `draft` is the text from when the sending began. A reaction sent beside an unfinished draft
    // leaves the focus, so the member can go on writing.
    if (isDraft || draft === '') field.current?.blur()
  }
  return (
    <>
      <div className={styles.reactions}>
        {reactions.map(emoji => (
          <button key={emoji} type="button" disabled={isSending} onClick={() => void send(emoji, false)}>
            {emoji}
          </button>
        ))}
      </div>
      <form
        className={styles.answer}
        onSubmit={event => {
          // Otherwise the browser would submit the form itself and load the page anew.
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
            onClick={() => send(draft.trim(), true)}
          />
        )}
      </form>
    </>
  )
}
