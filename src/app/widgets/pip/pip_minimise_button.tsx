/*
 * Draws an icon button that passes its key to the shared controller's minimise, and draws nothing
 * while the preference is off.
 */
import { PictureInPicture2 } from 'lucide-react'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { pipControllerProvider } from '@/core/pip/pip_controller'
import { pipEnabledProvider } from '@/core/pip/pip_preferences'
import { useOperations, useWatch } from '@/platform/container/react'
import { IconButton } from '../button/icon_button'

const buttonTexts = texts({ en: { minimise: 'Minimize' }, ru: { minimise: 'Свернуть' } })

/** Puts a call or a stream into the small window, by its key. */
export function PipMinimiseButton({ pipKey }: { pipKey: string }) {
  const t = useTexts(buttonTexts)
  const { minimise } = useOperations(pipControllerProvider)
  // Leaves only after the hooks have run, so their number stays the same when the preference
  // changes between renders.
  if (!useWatch(pipEnabledProvider)) return null
  return <IconButton label={t.minimise} icon={PictureInPicture2} onClick={() => minimise(pipKey)} />
}
