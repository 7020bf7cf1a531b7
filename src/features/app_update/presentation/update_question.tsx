/*
 * Opens a popup that asks about a release and waits until it is closed. The question closes its
 * own popup with the answer, which makes that answer the result of `nav.open`.
 */
import { ConfirmDialog } from '@/app/widgets/dialogs/confirm_dialog'
import { useTexts } from '@/core/l10n/react'
import type { Navigator } from '@/platform/navigation/navigator'
import type { Release } from '../domain/app_update'
import { updateTexts } from './update_texts'

/** A new start ends a call and loses what is half written: the member says when. */
export async function askToRestart(nav: Navigator, release: Release): Promise<boolean> {
  const agreed = await nav.open<boolean>('popup', dialog => (
    <UpdateQuestion release={release} answer={agreed => nav.close(dialog, agreed)} />
  ))
  // Only a plain true agrees; a popup that ends with any other result, such as undefined, counts
  // as a refusal.
  return agreed === true
}

function UpdateQuestion({ release, answer }: { release: Release; answer: (agreed: boolean) => void }) {
  const t = useTexts(updateTexts)
  return (
    <ConfirmDialog
      title={t.isOut(release.versionName)}
      confirm={t.install}
      cancel={t.later}
      destructive={false}
      answer={answer}
    />
  )
}
