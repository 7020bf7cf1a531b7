import { useLayoutEffect, useRef } from 'react'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { usePage } from '@/platform/navigation/use_page'
import { Button } from '../button/button'
import styles from './dialogs.module.css'

const dialogTexts = texts({
  en: { cancel: 'Cancel' },
  ru: { cancel: 'Отмена' },
})

export interface Question {
  title: string
  message?: string
  /** The words on the buttons. */
  confirm: string
  cancel?: string
  /** True when left out: to confirm is then red. */
  destructive?: boolean
}

interface ConfirmDialogProps extends Question {
  answer: (agreed: boolean) => void
}

export function ConfirmDialog({
  title,
  message,
  confirm,
  cancel,
  destructive = true,
  answer,
}: ConfirmDialogProps) {
  const t = useTexts(dialogTexts)
  const { nav, page } = usePage()
  const dialog = useRef<HTMLDivElement>(null)
  useLayoutEffect(() => dialog.current!.focus(), [])

  return (
    <div className={styles.shade}>
      <button
        type="button"
        className={styles.beside}
        tabIndex={-1}
        aria-hidden
        onClick={() => nav.dismiss(page)}
      />
      <div
        ref={dialog}
        className={styles.dialog}
        role="alertdialog"
        aria-modal
        aria-labelledby={page.titleId}
        aria-describedby={message && `${page.titleId}-message`}
        tabIndex={-1}
      >
        <h2 id={page.titleId}>{title}</h2>
        {message && <p id={`${page.titleId}-message`}>{message}</p>}
        <div className={styles.buttons}>
          <Button kind="text" onClick={() => answer(false)}>
            {cancel ?? t.cancel}
          </Button>
          <Button kind="text" onClick={() => answer(true)} data-destructive={destructive}>
            {confirm}
          </Button>
        </div>
      </div>
    </div>
  )
}
