/*
 * Opens a sheet for one reel sound and hands that sound back when the member takes it. The hook
 * passes on the id, and the sheet watches the details kept for it, showing the row, a spinner or
 * an error with a retry.
 */
import { Spinner } from '@/app/widgets/button/button'
import { AppSheetHeader } from '@/app/widgets/dialogs/sheet_page'
import { useDialogs } from '@/app/widgets/dialogs/use_dialogs'
import { ErrorRetry } from '@/app/widgets/states/states'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { isMissing } from '@/core/network/api_exception'
import { useOperations, useWatch } from '@/platform/container/react'
import type { ReelSound } from '../data/reel_sounds'
import { reelSoundDetailsProvider } from './reel_sound_list'
import { ReelSoundRow } from './reel_sound_row'
import styles from './reel_sound_sheet.module.css'

const soundTexts = texts({
  en: { title: 'Reel sound', use: 'Use sound', gone: 'This sound is no longer available' },
  ru: { title: 'Звук ролика', use: 'Использовать звук', gone: 'Этот звук больше недоступен' },
})

/** Shows whose sound a reel has, and returns the sound when the member wants it for a video of their own. */
export function useReelSoundSheet() {
  const { showAppSheet } = useDialogs()
  // The sheet's close function serves as use, so the header's action closes the sheet with the
  // sound as its result.
  return (id: string) => showAppSheet<ReelSound>(close => <ReelSoundSheet id={id} use={close} />)
}

function ReelSoundSheet({ id, use }: { id: string; use: (sound: ReelSound) => void }) {
  const t = useTexts(soundTexts)
  const details = useOperations(reelSoundDetailsProvider(id))
  const { value, error, busy } = useWatch(reelSoundDetailsProvider(id))
  // A sound reported missing hides the value loaded before, so the error takes its place. After
  // another error the old value stays visible, but the header offers no action.
  const sound = isMissing(error) ? undefined : value
  return (
    <>
      <AppSheetHeader
        title={t.title}
        actionLabel={t.use}
        {...(sound && error === undefined && { onAction: () => use(sound) })}
      />
      <div className={styles.sound}>
        {sound ? (
          <ReelSoundRow sound={sound} />
        ) : busy ? (
          <Spinner size={28} stroke={2} />
        ) : (
          <ErrorRetry error={error} notFoundText={t.gone} onRetry={() => details.refreshQuietly()} />
        )}
      </div>
    </>
  )
}
