/*
 * Builds the staff entries for the menu of a stream: one warns the host with an optional note, the
 * other stops the stream. The permissions of the member decide which entries the returned array
 * holds, so it may be empty. Both actions wait for a dialog first and reach the order repository
 * after a yes. From the warning dialog, undefined means cancelled, while an empty string is a real
 * answer.
 */
import { OctagonX, TriangleExclamationPoint } from 'lucide-react'
import { useState } from 'react'
import { Button } from '@/app/widgets/button/button'
import { Dialog } from '@/app/widgets/dialogs/dialog'
import { useDialogs } from '@/app/widgets/dialogs/use_dialogs'
import { TextArea } from '@/app/widgets/fields/text_field'
import { myPermissionsProvider } from '@/core/auth/permissions'
import { useUserActions } from '@/core/errors/react'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { useWatch } from '@/platform/container/react'
import { usePage } from '@/platform/navigation/use_page'
import { useUnfinished } from '@/platform/page/use_unfinished'
import { orderRepositoryProvider } from '../data/order_repository'
import { longestWarning } from '../domain/restriction'

const staffTexts = texts({
  en: {
    warnHost: 'Warn host',
    note: 'Reason for the warning (optional)',
    cancel: 'Cancel',
    warn: 'Warn',
    warned: 'Warning sent',
    stop: 'Stop the stream',
    stopQuestion: 'Stop the stream?',
    stopMeans: 'The stream will end for all viewers. This goes into the log.',
    confirm: 'Stop',
  },
  ru: {
    warnHost: 'Предупредить ведущего',
    note: 'Причина предупреждения (необязательно)',
    cancel: 'Отмена',
    warn: 'Предупредить',
    warned: 'Предупреждение отправлено',
    stop: 'Остановить эфир',
    stopQuestion: 'Остановить эфир?',
    stopMeans: 'Эфир закончится для всех зрителей. Действие попадёт в журнал.',
    confirm: 'Остановить',
  },
})

/** In the menu of a stream, for those of the staff who may. */
export function useStaffActions(streamId: string) {
  const t = useTexts(staffTexts)
  const { nav } = usePage()
  const { showConfirmDialog } = useDialogs()
  const { showFeedback } = useUserActions()
  const permissions = useWatch(myPermissionsProvider)
  const service = useWatch(orderRepositoryProvider)

  const warnHost = async () => {
    // The dialog's `done` closes the popup with the answer, and that answer is what this call
    // waits for.
    const note = await nav.open<string>('popup', dialog => (
      <WarningDialog done={answer => nav.close(dialog, answer)} />
    ))
    // Compared with undefined and not tested for being falsy: an empty note must still send the
    // warning.
    if (note === undefined) return
    await service.warnHost(streamId, note)
    // A warning that fails throws at the await above, so the member is not told that it was sent.
    void showFeedback(t.warned)
  }
  const stop = async () => {
    const question = { title: t.stopQuestion, message: t.stopMeans, confirm: t.confirm }
    // Stopping needs a yes in the dialog. A failure goes on to whoever called this action.
    if (await showConfirmDialog(question)) await service.stop(streamId)
  }
  const warning = { icon: TriangleExclamationPoint, label: t.warnHost, value: warnHost }
  const end = { icon: OctagonX, label: t.stop, value: stop, destructive: true }
  // Each entry hangs on its own permission, so holding one does not bring the other. Warning comes
  // before stopping.
  return [
    ...(permissions.has('sanctionsTemporary') ? [warning] : []),
    ...(permissions.has('streamsStop') ? [end] : []),
  ]
}

/** Answers with the note, which may be empty. */
export function WarningDialog({ done }: { done: (note?: string) => void }) {
  const t = useTexts(staffTexts)
  const [note, write] = useState('')
  // Typed spaces count as unfinished, too, although sending trims them away and may then answer
  // with an empty note.
  useUnfinished(note !== '')
  return (
    <Dialog
      title={t.warnHost}
      field={
        <TextArea
          label={t.note}
          value={note}
          onChanged={write}
          maxLength={longestWarning}
          minLines={1}
          maxLines={3}
          autoFocus
        />
      }
    >
      <Button kind="text" onClick={() => done()}>
        {t.cancel}
      </Button>
      <Button compact onClick={() => done(note.trim())}>
        {t.warn}
      </Button>
    </Dialog>
  )
}
