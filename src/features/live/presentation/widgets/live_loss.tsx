/*
 * Tells a viewer why the picture is missing and offers the way back that fits the cause. The phase
 * of the viewer decides: a notice while reconnecting, the reason with its buttons once lost, and
 * nothing otherwise.
 */
import { Button } from '@/app/widgets/button/button'
import { useLocalizations } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { useOperations, useWatch } from '@/platform/container/react'
import { usePage } from '@/platform/navigation/use_page'
import { newStreamLocation } from '../../live_locations'
import { liveViewerProvider } from '../live_viewer'
import styles from './live_screen.module.css'

const lossTexts = texts({
  en: {
    reconnecting: 'Connection dropped, reconnecting…',
    lost: 'Lost connection to the stream',
    retry: 'Try again',
    goOn: 'Go on with the stream',
  },
  ru: {
    reconnecting: 'Связь прервалась, переподключаемся…',
    lost: 'Соединение с эфиром потеряно',
    retry: 'Повторить',
    goOn: 'Продолжить эфир',
  },
})

/** Why there is no picture, and the way back to it. */
export function LiveLoss({ streamId }: { streamId: string }) {
  const l10n = useLocalizations()
  const t = l10n.of(lossTexts)
  const { nav, page } = usePage()
  const viewing = useWatch(liveViewerProvider(streamId))
  const viewer = useOperations(liveViewerProvider(streamId))
  if (viewing.phase === 'reconnecting')
    return (
      <p className={styles.loss} role="status">
        {t.reconnecting}
      </p>
    )
  if (viewing.phase !== 'lost') return null
  const { error } = viewing
  // This page is closed before the member's own stream is opened, so that going back from there
  // does not lead to the lost one.
  const host = () => {
    nav.close(page)
    void nav.push(newStreamLocation())
  }
  // A loss without an error, or with live_elsewhere, can be retried. With live_hosting the member
  // can only go on with their own stream, and any other error shows its text without a button.
  return (
    <div className={styles.loss} role="status">
      <p>{error ? error.text(l10n) : t.lost}</p>
      {(!error || error.code === 'live_elsewhere') && (
        <Button kind="text" compact onClick={viewer.retry}>
          {t.retry}
        </Button>
      )}
      {error?.code === 'live_hosting' && (
        <Button kind="text" compact onClick={host}>
          {t.goOn}
        </Button>
      )}
    </div>
  )
}
