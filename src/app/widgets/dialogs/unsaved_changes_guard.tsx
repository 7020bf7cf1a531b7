import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { useGuard } from '@/platform/navigation/use_page'
import { useUnfinished } from '@/platform/page/use_unfinished'
import { useDialogs } from './use_dialogs'

const guardTexts = texts({
  en: {
    title: 'Discard changes?',
    message: 'Your changes will be lost.',
    confirm: 'Discard',
    cancel: 'Keep editing',
  },
  ru: {
    title: 'Выйти без сохранения?',
    message: 'Внесённые изменения будут потеряны.',
    confirm: 'Выйти',
    cancel: 'Продолжить редактирование',
  },
})

interface UnsavedChangesGuardProps {
  isDirty: boolean
  /** While the form is being saved, nobody leaves and nobody is asked. */
  busy?: boolean
}

/** Part of the screen of a form: asks before its changes are lost. It draws nothing. */
export function UnsavedChangesGuard({ isDirty, busy = false }: UnsavedChangesGuardProps) {
  const question = useTexts(guardTexts)
  const { showConfirmDialog } = useDialogs()
  const discard = async () => !busy && (await showConfirmDialog(question))
  useGuard(isDirty || busy ? discard : undefined)
  useUnfinished(isDirty)
  return null
}
