import { useEffect, useEffectEvent } from 'react'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { Button } from '../button/button'
import { Dialog } from './dialog'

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
  /** Takes the question back: what it was about has gone, and nobody has to answer. */
  withdrawn?: AbortSignal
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
  withdrawn,
  answer,
}: ConfirmDialogProps) {
  const t = useTexts(dialogTexts)
  const withdraw = useEffectEvent(() => answer(false))
  useEffect(() => {
    if (withdrawn?.aborted) withdraw()
    const heard = () => withdraw()
    withdrawn?.addEventListener('abort', heard)
    return () => withdrawn?.removeEventListener('abort', heard)
  }, [withdrawn])
  return (
    <Dialog title={title} message={message}>
      <Button kind="text" onClick={() => answer(false)}>
        {cancel ?? t.cancel}
      </Button>
      <Button kind="text" onClick={() => answer(true)} data-destructive={destructive}>
        {confirm}
      </Button>
    </Dialog>
  )
}
