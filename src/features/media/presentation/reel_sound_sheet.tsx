import { Spinner } from '@/app/widgets/button/button'
import { AppSheetHeader } from '@/app/widgets/dialogs/sheet_page'
import { useDialogs } from '@/app/widgets/dialogs/use_dialogs'
import { ErrorRetry } from '@/app/widgets/states/states'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { useScope, useWatch } from '@/platform/container/react'
import { type ReelSound, reelSoundDetailsProvider } from '../data/reel_sounds'
import { ReelSoundRow } from './reel_sound_row'
import styles from './reel_sound_sheet.module.css'

const soundTexts = texts({
  en: { title: 'Reel sound', use: 'Use sound', gone: 'This sound is no longer available' },
  ru: { title: 'Звук ролика', use: 'Использовать звук', gone: 'Этот звук больше недоступен' },
})

/** Shows whose sound a reel has, and returns the sound when the member wants it for a video of their own. */
export function useReelSoundSheet() {
  const { showAppSheet } = useDialogs()
  return (id: string) => showAppSheet<ReelSound>(close => <ReelSoundSheet id={id} use={close} />)
}

function ReelSoundSheet({ id, use }: { id: string; use: (sound: ReelSound) => void }) {
  const t = useTexts(soundTexts)
  const scope = useScope()
  const provider = reelSoundDetailsProvider(id)
  const { value, error, busy } = useWatch(provider)
  const isSure = value && !busy && error === undefined
  return (
    <>
      <AppSheetHeader title={t.title} actionLabel={t.use} {...(isSure && { onAction: () => use(value) })} />
      <div className={styles.sound}>
        {busy && <Spinner size={28} stroke={2} />}
        {!busy && error !== undefined && (
          <ErrorRetry error={error} notFoundText={t.gone} onRetry={() => scope.invalidate(provider)} />
        )}
        {isSure && <ReelSoundRow sound={value} />}
      </div>
    </>
  )
}
