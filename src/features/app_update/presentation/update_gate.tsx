/*
 * Puts a full-screen request to update in place of the app while the service refuses this build.
 * `UpdateGate` watches the refusal, `RequiredUpdate` connects the controller, and
 * `RequiredUpdateView` draws its state with the matching button. When a check finds the build
 * welcome again, the flag is cleared and the gate shows its children.
 */
import type { ReactNode } from 'react'
import { BrandLogo } from '@/app/widgets/brand/brand'
import { Button, Spinner } from '@/app/widgets/button/button'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { appOutdatedProvider } from '@/core/network/app_outdated'
import { useOperations, useWatch } from '@/platform/container/react'
import { requiredUpdateProvider } from './required_update'
import styles from './update_gate.module.css'

/**
 * The keys `found`, `awaiting` and `failed` are also names of states, and the view uses the state
 * to look up its explanation. Renaming one means renaming both.
 */
const updateTexts = texts({
  en: {
    title: 'Please update the app',
    found: 'This version no longer works with the server.',
    update: 'Update',
    awaiting:
      'This version no longer works, and the new one is about to come out. Look again in a few minutes.',
    checkAgain: 'Check again',
    failed:
      'This version no longer works with the server, and the new one could not be found. Check the internet and try again.',
    retry: 'Retry',
  },
  ru: {
    title: 'Нужно обновить приложение',
    found: 'Эта версия больше не работает с сервером.',
    update: 'Обновить',
    awaiting: 'Эта версия больше не работает, а новая вот-вот выйдет. Загляните через несколько минут.',
    checkAgain: 'Проверить',
    failed:
      'Эта версия больше не работает с сервером, а узнать о новой не получилось. Проверьте интернет и попробуйте ещё раз.',
    retry: 'Повторить',
  },
})

/** In place of the whole app once the service has refused this build. */
export function UpdateGate({ children }: { children: ReactNode }) {
  // The children are unmounted during a refusal, so their local state is lost and they start
  // afresh afterwards.
  return useWatch(appOutdatedProvider) ? <RequiredUpdate /> : children
}

function RequiredUpdate() {
  const state = useWatch(requiredUpdateProvider)
  // In the controller both are arrow fields, so they keep their `this` when passed on as plain
  // functions.
  const { check, restart } = useOperations(requiredUpdateProvider)
  return <RequiredUpdateView {...{ state, check, restart }} />
}

interface ViewProps {
  state: 'checking' | 'found' | 'awaiting' | 'failed'
  check: () => void
  restart: () => void
}

/**
 * There is no text for `checking`, which borrows that of `found` and adds a spinner. `found` leads
 * to a restart, while `awaiting` and `failed` both call `check` under different labels. For
 * example, `awaiting` shows `t.awaiting` above the button `t.checkAgain`.
 */
export function RequiredUpdateView({ state, check, restart }: ViewProps) {
  const t = useTexts(updateTexts)
  return (
    <main className={styles.page}>
      <BrandLogo size={96} />
      <h1 className={styles.title}>{t.title}</h1>
      <p className={styles.explanation}>{t[state === 'checking' ? 'found' : state]}</p>
      {state === 'checking' && <Spinner size={36} stroke={3} />}
      {state === 'found' && <Button onClick={restart}>{t.update}</Button>}
      {state === 'awaiting' && <Button onClick={check}>{t.checkAgain}</Button>}
      {state === 'failed' && <Button onClick={check}>{t.retry}</Button>}
    </main>
  )
}
