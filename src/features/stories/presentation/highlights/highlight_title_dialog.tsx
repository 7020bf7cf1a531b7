/*
 * Asks for a highlight's title in a popup and hands the answer back as a promise. The hook opens
 * the dialog through the page's navigation. The dialog keeps what is typed in its own state and
 * reports through `done`, which closes the popup with the trimmed title or, on Cancel, with
 * nothing.
 */
import { useState } from 'react'
import { Button } from '@/app/widgets/button/button'
import { Dialog } from '@/app/widgets/dialogs/dialog'
import { TextField } from '@/app/widgets/fields/text_field'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { useWatch } from '@/platform/container/react'
import { usePage } from '@/platform/navigation/use_page'
import { storyLimitsProvider } from '../../domain/story_limits'

const dialogTexts = texts({
  en: { hint: 'For example, "Travel"', cancel: 'Cancel', done: 'Done' },
  ru: { hint: 'Например, «Путешествия»', cancel: 'Отмена', done: 'Готово' },
})

interface HighlightTitleDialogProps {
  question: string
  title: string
  /**
   * Called without a title on Cancel, so that the caller can tell giving up from an answer. An
   * empty title is never passed.
   */
  done: (title?: string) => void
}

function HighlightTitleDialog({ question, title, done }: HighlightTitleDialogProps) {
  const t = useTexts(dialogTexts)
  const { highlightTitleMax } = useWatch(storyLimitsProvider)
  const [typed, type] = useState(title)
  // Spaces alone are no answer: " Travel " gives "Travel", while "   " gives an empty text, which
  // disables the button and keeps the form from answering.
  const answer = typed.trim()
  return (
    <form
      onSubmit={event => {
        // Without this, the browser would send the form itself and load the page anew.
        event.preventDefault()
        if (answer) done(answer)
      }}
    >
      <Dialog
        title={question}
        field={
          <TextField
            label={t.hint}
            value={typed}
            onChanged={type}
            maxLength={highlightTitleMax}
            autoCapitalize="sentences"
            autoComplete="off"
            enterKeyHint="done"
            autoFocus
          />
        }
      >
        <Button kind="text" onClick={() => done()}>
          {t.cancel}
        </Button>
        <Button kind="text" type="submit" disabled={!answer}>
          {t.done}
        </Button>
      </Dialog>
    </form>
  )
}

/** Asks what a highlight is called. Nothing comes back when the member thinks better of it. */
export function useHighlightTitle() {
  const { nav } = usePage()
  return (question: string, title = '') =>
    nav.open<string>('popup', dialog => (
      <HighlightTitleDialog question={question} title={title} done={answer => nav.close(dialog, answer)} />
    ))
}
