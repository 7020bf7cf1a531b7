/*
 * Shows a settings row with the installed version, and looks for a newer build when it is pressed.
 * One press runs the check, brings back the prompts that were put off if something was found, and
 * then tells the outcome as feedback. The row is busy from the press until that feedback is done.
 */
import { Download } from 'lucide-react'
import { useRef, useState } from 'react'
import { ListRow } from '@/app/widgets/rows/list_row'
import { appBuild, appVersion } from '@/core/config/app_build'
import { userActionsProvider } from '@/core/errors/user_actions'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { useOperations, useScope, useWatch } from '@/platform/container/react'
import { useLife } from '@/platform/navigation/use_page'
import { isNewerBuild } from '../domain/app_update'
import { appUpdateProvider, updateRoadsProvider } from './app_update_provider'
import { dismissedPromptsProvider } from './update_prompts'
import { updateTexts } from './update_texts'

const settingTexts = texts({
  en: {
    title: 'Updates',
    explanation:
      'Checks for a newer build. The update downloads in the app; installation requires confirmation. Account data is preserved.',
    version: `Version ${appVersion} (${appBuild})`,
    latest: 'You have the latest version',
    failed: "Couldn't check for updates",
  },
  ru: {
    title: 'Обновления',
    explanation:
      'Проверяет, доступна ли новая сборка. Обновление скачивается в приложении; установку нужно подтвердить. Данные аккаунта сохраняются.',
    version: `Версия ${appVersion} (${appBuild})`,
    latest: 'У вас последняя версия',
    failed: 'Не удалось проверить обновления',
  },
})

/** The row that looks for a newer build. It says what it finds, for the banner stands below another page. */
export function UpdatesSetting() {
  const t = useTexts(settingTexts)
  const { isOut } = useTexts(updateTexts)
  const scope = useScope()
  const { bringBack } = useOperations(dismissedPromptsProvider)
  const { self } = useWatch(updateRoadsProvider)
  const { checkForUpdate } = useOperations(appUpdateProvider)
  const { showFeedback } = useWatch(userActionsProvider)
  const [busy, setBusy] = useState(false)
  const { isCurrent } = useLife()
  // The check outlives the render that started it, so its closure would keep an old `isCurrent`.
  // The ref is refreshed on each render and tells whether the page is current once the answer
  // arrives.
  const isStillHere = useRef(isCurrent)
  isStillHere.current = isCurrent
  // This stands after all the hooks, because React needs them called in the same order on each
  // render.
  if (!self) return null

  const look = async () => {
    // Finding nothing ends here, and the prompts that were put off stay away.
    if (!(await checkForUpdate())) return t.latest
    bringBack()
    // Read from the scope after the wait, since a value taken during the render would be from
    // before the check.
    const { value } = scope.read(appUpdateProvider)
    // Undefined means that nothing is said: the check found something, but the state holds no
    // newer build to name.
    return isNewerBuild(value) ? isOut(value.release.versionName) : undefined
  }
  const check = async () => {
    setBusy(true)
    // A failure becomes a text like any other outcome, so the lines below still run and the row
    // stops being busy.
    const said = await look().catch(() => t.failed)
    if (said && isStillHere.current) await showFeedback(said)
    setBusy(false)
  }
  return (
    <ListRow
      icon={<Download aria-hidden="true" />}
      title={t.title}
      explanation={t.explanation}
      subtitle={t.version}
      busy={busy}
      onClick={check}
    />
  )
}
