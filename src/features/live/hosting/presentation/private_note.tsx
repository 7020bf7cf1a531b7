/*
 * Explains what a private stream is and follows the subscription check that hosting one depends
 * on. The text, the retry and the button are derived from the loaded value passed in; this
 * component changes that value only indirectly, by asking the entitlement controller to refresh.
 */
import { Button } from '@/app/widgets/button/button'
import { ErrorRetry } from '@/app/widgets/states/states'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { tavoPlusLocation } from '@/features/profile/profile_locations'
import { entitlementProvider } from '@/features/subscriptions/presentation/tavo_plus'
import type { Loaded } from '@/platform/container/container'
import { useOperations } from '@/platform/container/react'
import { usePage } from '@/platform/navigation/use_page'
import styles from './live_host.module.css'

const noteTexts = texts({
  en: {
    invited: 'Only invited viewers can join this stream.',
    missing: 'Invited viewers only. Hosting requires a Tavo+ subscription.',
    checking: 'Checking your Tavo+ subscription…',
    view: 'View Tavo+',
  },
  ru: {
    invited: 'Эфир увидят только приглашённые зрители.',
    missing: 'Только приглашённые зрители. Для создания нужна подписка Tavo+.',
    checking: 'Проверяем подписку Tavo+…',
    view: 'Открыть Tavo+',
  },
})

interface PrivateNoteProps {
  /**
   * A value of undefined means not known, which differs from false: only false brings up the
   * missing subscription and the button.
   */
  tavoPlus: Loaded<boolean>
  isStarting: boolean
}

/** What a private stream is, and what it needs. */
export function PrivateNote({ tavoPlus: { value, error, busy }, isStarting }: PrivateNoteProps) {
  const t = useTexts(noteTexts)
  const entitlement = useOperations(entitlementProvider)
  const { nav } = usePage()
  const lookAgain = () => entitlement.refreshQuietly()
  const viewTavoPlus = async () => {
    // The refresh waits for this push to settle, since a subscription may have been bought on that
    // page.
    await nav.push(tavoPlusLocation())
    void lookAgain()
  }
  // A check that runs while an answer is already known doesn't count. With value false and `busy`
  // true the text stays at 'missing' and the button remains.
  const isChecking = value === undefined && busy
  // If the check failed without a value, the general text about invited viewers appears, with the
  // retry below it.
  return (
    <>
      <p className={styles.note}>{value === false ? t.missing : isChecking ? t.checking : t.invited}</p>
      {error !== undefined && !busy && <ErrorRetry error={error} onRetry={lookAgain} />}
      {value === false && (
        <Button kind="outlined" disabled={isStarting} onClick={viewTavoPlus}>
          {t.view}
        </Button>
      )}
    </>
  )
}
