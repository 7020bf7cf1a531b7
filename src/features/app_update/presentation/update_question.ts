/*
 * Puts the question whether a new release may be installed now, in the dialogs that stand above
 * the pages. The message is settled first, since it depends on an awaited check for unfinished
 * work.
 */
import { dialogsAbovePagesProvider } from '@/app/widgets/dialogs/use_dialogs'
import { localizationsProvider } from '@/core/l10n/localizations'
import type { Ref } from '@/platform/container/container'
import { isLeftUnfinished } from '@/platform/page/leaving'
import type { Release } from '../domain/app_update'
import { updateTexts } from './update_texts'

/** A new start ends a call and loses what is half written: the member says when. */
export async function askToRestart(ref: Ref, { versionName }: Release, withdrawn: AbortSignal) {
  const t = ref.read(localizationsProvider).of(updateTexts)
  const question = {
    title: t.isOut(versionName),
    message: (await isLeftUnfinished()) ? `${t.restarts} ${t.loses}` : t.restarts,
    confirm: t.install,
    cancel: t.later,
    destructive: false,
    withdrawn,
  }
  // The provider is read after that wait, so the dialogs are those of this moment. With none to
  // ask in, `??` answers true.
  return ref.read(dialogsAbovePagesProvider)()?.showConfirmDialog(question) ?? true
}
