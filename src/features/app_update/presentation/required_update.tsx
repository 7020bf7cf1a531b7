/*
 * Fills the screen when this build must be updated. `RequiredUpdate` connects the update state and
 * its actions to `RequiredUpdateView`, which picks an explanation and one next step for each
 * phase: the update steps, another look, or the way to TestFlight. Every variant goes through
 * `Page`, so logo and title stay the same while text and action change.
 */
import type { ReactNode } from 'react'
import { BrandLogo } from '@/app/widgets/brand/brand'
import { Button, Spinner } from '@/app/widgets/button/button'
import { useLocalizations, useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import type { Loaded } from '@/platform/container/container'
import { useOperations, useWatch } from '@/platform/container/react'
import { type AppUpdate, isNewerBuild } from '../domain/app_update'
import { appUpdateProvider } from './app_update_provider'
import { useGoodStart } from './good_start'
import { openTestFlight } from './open_test_flight'
import styles from './required_update.module.css'
import type { UpdateActions } from './update_status'
import { UpdateSteps } from './update_steps'

const requiredTexts = texts({
  en: {
    title: 'Please update the app',
    // A function, because the formatted size of the release goes into the sentence. The other
    // texts are fixed.
    found: (size: string) => `This version no longer works with the server. The update is ${size}.`,
    looking: 'This version no longer works with the server.',
    awaiting:
      'This version no longer works, and the new one is about to come out. Look again in a few minutes.',
    failed:
      'This version no longer works with the server, and the new one could not be found. Check the internet and try again.',
    checkAgain: 'Check again',
    retry: 'Retry',
    testFlight: 'Open TestFlight and update Tavo. This version is no longer supported.',
    noTestFlight: 'A compatible build is being prepared for TestFlight. Try again later.',
    openTestFlight: 'Open TestFlight',
  },
  ru: {
    title: 'Нужно обновить приложение',
    // The non-breaking space keeps the dash on the line of the word before it.
    found: size => `Эта версия больше не работает с сервером. Обновление\u00a0— ${size}.`,
    looking: 'Эта версия больше не работает с сервером.',
    awaiting: 'Эта версия больше не работает, а новая вот-\u2060вот выйдет. Загляните через несколько минут.',
    failed:
      'Эта версия больше не работает с сервером, а узнать о новой не получилось. Проверьте интернет и попробуйте ещё раз.',
    checkAgain: 'Проверить',
    retry: 'Повторить',
    testFlight: 'Откройте TestFlight и обновите Tavo. Эта версия больше не поддерживается.',
    noTestFlight: 'Совместимая сборка готовится к выпуску в TestFlight. Попробуйте позже.',
    openTestFlight: 'Открыть TestFlight',
  },
})

export default function RequiredUpdate() {
  const update = useWatch(appUpdateProvider)
  // The build runs, though the service refuses it: it must not be replaced as one that fails to start.
  useGoodStart(true)
  // The view gets its state and actions as props and so depends on neither provider itself.
  return <RequiredUpdateView update={update} actions={useOperations(appUpdateProvider)} />
}

interface ViewProps {
  update: Loaded<AppUpdate>
  actions: UpdateActions
}

export function RequiredUpdateView({ update: { value, busy }, actions }: ViewProps) {
  const t = useTexts(requiredTexts)
  const l10n = useLocalizations()
  // While the controller is busy a spinner stands in for the button, so a second look can't be
  // started from here. The label then goes unused.
  const look = (label: string) =>
    busy ? (
      <Spinner size={36} stroke={3} />
    ) : (
      <Button onClick={() => actions.checkForUpdate()}>{label}</Button>
    )

  // Comes before the switch because `isNewerBuild` narrows the value to the phases that carry a
  // release, whose size the text needs.
  if (isNewerBuild(value))
    return (
      <Page text={t.found(l10n.formatFileSize(value.release.size))}>
        <UpdateSteps update={value} actions={actions} />
      </Page>
    )
  switch (value?.phase) {
    case 'awaitingRelease':
      return <Page text={t.awaiting}>{look(t.checkAgain)}</Page>
    case 'checkFailed':
      return <Page text={t.failed}>{look(t.retry)}</Page>
    // The service may ask for a build that TestFlight doesn't have yet. Then `available` is false,
    // and the page offers another look instead of a link that would lead to no update.
    case 'testFlightRequired':
      return value.available ? (
        <Page text={t.testFlight}>
          <Button onClick={() => openTestFlight(value.release)}>{t.openTestFlight}</Button>
        </Page>
      ) : (
        <Page text={t.noTestFlight}>{look(t.checkAgain)}</Page>
      )
    // Takes in the undefined value before the first result as well as phases without a page of
    // their own, such as `upToDate`. For example, with no value `value?.phase` is undefined, no
    // case matches, and the spinner shows without a button.
    default:
      return (
        <Page text={t.looking}>
          <Spinner size={36} stroke={3} />
        </Page>
      )
  }
}

/**
 * The title comes from the texts here, so callers pass only the explanation and what stands below
 * it.
 */
function Page({ text, children }: { text: string; children: ReactNode }) {
  const t = useTexts(requiredTexts)
  return (
    <main className={styles.page}>
      <BrandLogo size={96} />
      <h1 className={styles.title}>{t.title}</h1>
      <p className={styles.explanation}>{text}</p>
      <div className={styles.next}>{children}</div>
    </main>
  )
}
