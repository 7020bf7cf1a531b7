import { useEffect, useEffectEvent } from 'react'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { mustUpdateProvider } from '@/core/network/app_outdated'
import { useOperations } from '@/platform/container/react'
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
  /** Puts the changes where they are found again after an update that the service requires. */
  keep?: () => Promise<unknown>
  /** Settles when what is on its way into the form has come. */
  whole?: () => Promise<unknown>
}

/** Part of the screen of a form: asks before its changes are lost. It draws nothing. */
export function UnsavedChangesGuard({ isDirty, busy = false, keep, whole }: UnsavedChangesGuardProps) {
  const question = useTexts(guardTexts)
  const { showConfirmDialog } = useDialogs()
  const discard = async () => !busy && (await showConfirmDialog(question))
  useGuard(isDirty || busy ? discard : undefined)
  useUnfinished(isDirty)
  useKeep(isDirty ? keep : undefined, whole)
  return null
}

/** An update that the service requires asks nobody: before it ends the page, `keep` puts what is half made out of its way. */
export function useKeep(keep: (() => Promise<unknown>) | undefined, whole?: () => Promise<unknown>) {
  const { keepBefore } = useOperations(mustUpdateProvider)
  const wait = useEffectEvent(async () => whole?.())
  // Members may write on while they wait.
  const keepNow = useEffectEvent(async () => keep?.())
  const isNeeded = keep !== undefined
  useEffect(
    () => (isNeeded ? keepBefore(() => wait().then(() => keepNow())) : undefined),
    [isNeeded, keepBefore],
  )
}
