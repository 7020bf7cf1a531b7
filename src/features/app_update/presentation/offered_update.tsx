/*
 * Offers a newer build to someone who has reached a part that this build can't load.
 * `findNewerBuild` makes sure of the server, then of a newer build, and returns a component for
 * the place of the part and a message with an update button. That button opens a sheet and starts
 * the download; sheet and component draw the same steps from the watched update state.
 */
import { type ReactNode, useEffect } from 'react'
import { AppSheetHeader } from '@/app/widgets/dialogs/sheet_page'
import { dialogsAbovePagesProvider } from '@/app/widgets/dialogs/use_dialogs'
import { MessageView } from '@/app/widgets/states/states'
import type { NewerBuild } from '@/core/config/newer_build'
import { feedbackProvider } from '@/core/errors/feedback'
import { localizationsProvider } from '@/core/l10n/localizations'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import type { Ref } from '@/platform/container/container'
import { useOperations, useWatch } from '@/platform/container/react'
import { useLife } from '@/platform/navigation/use_page'
import { updatesProvider } from '@/platform/worker/updates'
import { isNewerBuild } from '../domain/app_update'
import { appUpdateProvider } from './app_update_provider'
import { UpdateSteps } from './update_steps'
import styles from './update_steps.module.css'
import { updateTexts } from './update_texts'

const offerTexts = texts({
  en: { missing: 'This part of Tavo needs the new version.' },
  ru: { missing: 'Для этой части Tavo нужна новая версия.' },
})

/** Undefined: it has been withdrawn. */
function useOfferedSteps() {
  const { value } = useWatch(appUpdateProvider)
  const actions = useOperations(appUpdateProvider)
  const { isCurrent } = useLife()
  // Whatever function `beSeen` returns becomes the cleanup of the effect, so React runs it when
  // `isCurrent` changes or the component goes away.
  useEffect(() => (isCurrent ? actions.beSeen() : undefined), [isCurrent, actions])
  return isNewerBuild(value) ? <UpdateSteps update={value} actions={actions} /> : undefined
}

/** In the place of a part that this build can't have any more. */
function OfferedUpdate({ children }: { children: ReactNode }) {
  const t = useTexts(offerTexts)
  const steps = useOfferedSteps()
  // Once the offer is withdrawn there are no steps, and the children take the place again.
  return steps ? <MessageView text={t.missing} button={steps} /> : children
}

function UpdateSheet() {
  const t = useTexts(offerTexts)
  return (
    <>
      <AppSheetHeader title={t.missing} />
      <div className={styles.sheet}>{useOfferedSteps()}</div>
    </>
  )
}

export async function findNewerBuild(ref: Ref): Promise<NewerBuild | undefined> {
  // On a lost line the part is missing for another reason.
  if (!(await ref.read(updatesProvider).isServerThere())) return undefined
  const updates = ref.read(appUpdateProvider.controller)
  // The check runs only if no newer build is known, and the state is read anew afterwards, since
  // `check` reports through it.
  if (!isNewerBuild(updates.state.value)) await updates.check()
  if (!isNewerBuild(updates.state.value)) return undefined
  // The sheet isn't waited for: the download starts at once, even if there are no dialogs to show
  // it in. Its promise goes back to whoever runs the action.
  const begin = () => {
    void ref
      .read(dialogsAbovePagesProvider)()
      ?.showAppSheet(() => <UpdateSheet />)
    return updates.download()
  }
  const tell = () => {
    const l10n = ref.read(localizationsProvider)
    const update = { label: l10n.of(updateTexts).update, run: begin }
    return ref.read(feedbackProvider).show(l10n.of(offerTexts).missing, update)
  }
  return { Offer: OfferedUpdate, tell }
}
