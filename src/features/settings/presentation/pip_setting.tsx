/*
 * Binds a switch row to the stored picture-in-picture preference, reading from the provider and
 * writing through its operations.
 */
import { PictureInPicture2 } from 'lucide-react'
import { AppSwitchListTile } from '@/app/widgets/rows/switch_row'
import { useTexts } from '@/core/l10n/react'
import { pipPreferencesProvider } from '@/core/pip/pip_preferences'
import { useOperations, useWatch } from '@/platform/container/react'
import { settingsTexts } from './settings_texts'

/** Whether calls and streams may go on in a small window. */
export function PipSetting() {
  const t = useTexts(settingsTexts)
  // Until a value is there the switch shows as on. The default replaces only undefined, so a
  // stored false stays off.
  const { value = true, busy } = useWatch(pipPreferencesProvider)
  const preferences = useOperations(pipPreferencesProvider)
  return (
    <AppSwitchListTile
      {...t.pip}
      icon={<PictureInPicture2 aria-hidden="true" />}
      value={value}
      busy={busy}
      onChanged={isOn => preferences.setEnabled(isOn)}
    />
  )
}
