/*
 * Replaces the app with a message while the session is restoring and reports a problem. The button
 * asks the session to hurry, and the gate opens by itself when the watched problem is gone.
 * Nothing is kept here but the problem for which the member last pressed the button.
 */
import { type ReactNode, useState } from 'react'
import { sessionProvider } from '@/core/auth/session'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { useGoodStart } from '@/features/app_update/presentation/good_start'
import { useOperations, useWatch } from '@/platform/container/react'
import { Button } from '../widgets/button/button'
import { MessageView } from '../widgets/states/states'
import styles from './frame.module.css'

const storageTexts = texts({
  en: {
    unreadable:
      "Tavo can't read its data on this device. If your browser blocks storage, for example in a private window, allow it and try again.",
    retry: 'Retry',
  },
  ru: {
    unreadable:
      'Не удаётся прочитать данные Tavo на этом устройстве. Если браузер запрещает их хранить, например в приватном окне, разрешите это и повторите попытку.',
    retry: 'Повторить',
  },
})

/** Stands before the app while the phone's storage can't be read: nobody knows then who is signed in. */
export function StorageGate({ children }: { children: ReactNode }) {
  // Restoring without a problem gives `undefined` as well, so the children are drawn then and have
  // to cope with a session that is not known yet.
  const problem = useWatch(sessionProvider, state =>
    state.phase === 'restoring' ? state.problem : undefined,
  )
  const session = useOperations(sessionProvider)
  // Compared by identity: a new error with the same words still frees the button. It starts as
  // `undefined`, which never equals a problem that is shown, so the button is not busy at first.
  const [retried, setRetried] = useState<unknown>()
  // Hooks must run in the same order at each drawing, so this stands above the early return.
  useGoodStart(problem !== undefined)
  if (problem === undefined) return children
  const retry = () => {
    setRetried(problem)
    session.hurry()
  }
  // A failed attempt brings another problem: as long as it is the old one, the attempt still runs.
  return <UnreadableStorageView isBusy={retried === problem} retry={retry} />
}

export function UnreadableStorageView({ isBusy, retry }: { isBusy: boolean; retry: () => void }) {
  const t = useTexts(storageTexts)
  return (
    <main className={styles.centred}>
      <MessageView
        text={t.unreadable}
        button={
          <Button kind="outlined" compact busy={isBusy} onClick={retry}>
            {t.retry}
          </Button>
        }
      />
    </main>
  )
}
