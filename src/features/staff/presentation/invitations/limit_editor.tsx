/*
 * A form for one whole number between 0 and a highest value, with an optional way to clear it. The
 * text is kept as typed and is parsed on submit. Saving and clearing share one path that blocks
 * the form, reports the outcome and opens the form again.
 */
import { type FormEvent, useState } from 'react'
import { Button } from '@/app/widgets/button/button'
import { TextField } from '@/app/widgets/fields/text_field'
import { useUserActions } from '@/core/errors/react'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import styles from './limit_editor.module.css'

const editorTexts = texts({
  en: {
    label: 'Total lifetime invitations',
    range: (highest: number) => `Enter a whole number between 0 and ${highest}`,
    save: 'Save allowance',
    clear: 'Use common allowance',
    saved: 'Invitation allowance saved',
  },
  ru: {
    label: 'Всего приглашённых за всё время',
    range: highest => `Введите целое число от 0 до ${highest}`,
    save: 'Сохранить лимит',
    clear: 'Использовать общий лимит',
    saved: 'Лимит приглашений сохранён',
  },
})

interface LimitEditorProps {
  /** The limit in force. */
  limit: number
  /** What saving would not change. Absent: it is not set here yet. */
  stored: number | undefined
  highest: number
  /** Paragraphs that explain the limit. */
  about: readonly string[]
  save: (limit: number) => Promise<void>
  /**
   * Absent when there is nothing to clear, and then the button is not shown.
   */
  clear?: (() => Promise<void>) | undefined
}

/** Edits how many people may be invited. Give it a key made of the service's values, so that new ones show. */
export function LimitEditor({ limit, stored, highest, about, save, clear }: LimitEditorProps) {
  const t = useTexts(editorTexts)
  const { runUserAction, showFeedback } = useUserActions()
  // The limit is read on the first render alone, so a later change of the prop does not reach the
  // field unless the key changes too.
  const [text, type] = useState(String(limit))
  const [isWrong, setIsWrong] = useState(false)
  const [isSaving, setIsSaving] = useState(false)

  const run = async (change: () => Promise<void>) => {
    setIsSaving(true)
    // The confirmation depends on the result of runUserAction, so a change that did not succeed is
    // not announced as saved.
    if (await runUserAction(change)) void showFeedback(t.saved)
    setIsSaving(false)
  }
  const submit = async (event: FormEvent) => {
    event.preventDefault()
    // Anything but digits with spaces around them becomes infinity, so one comparison with the
    // highest value catches both bad input and numbers that are too large. " 12 " gives 12, while
    // "", "-3" and "2.5" give infinity.
    const wanted = /^\s*\d+\s*$/.test(text) ? Number(text) : Number.POSITIVE_INFINITY
    setIsWrong(wanted > highest)
    // A number equal to the stored one sends nothing but still clears an earlier error. isSaving
    // keeps a second submit from starting another request.
    if (!isSaving && wanted <= highest && wanted !== stored) await run(() => save(wanted))
  }
  return (
    <form className={styles.editor} noValidate onSubmit={submit}>
      {about.map(each => (
        <p key={each}>{each}</p>
      ))}
      <TextField
        label={t.label}
        error={isWrong ? t.range(highest) : undefined}
        inputMode="numeric"
        enterKeyHint="done"
        autoComplete="off"
        disabled={isSaving}
        value={text}
        onChanged={type}
      />
      <Button type="submit" busy={isSaving}>
        {t.save}
      </Button>
      {clear && (
        <Button kind="text" disabled={isSaving} onClick={() => run(clear)}>
          {t.clear}
        </Button>
      )}
    </form>
  )
}
