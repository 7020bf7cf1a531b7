/*
 * Tells a viewer why the picture is missing and offers the step that fits. Reconnecting and a
 * still picture share one message without buttons, as the connection may come back by itself. A
 * final loss shows its reason, and the error code picks the button. In all other phases nothing is
 * drawn.
 */
import { Button } from '@/app/widgets/button/button'
import type { AppLocalizations } from '@/core/l10n/localizations'
import { useLocalizations } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { useOperations, useScope, useWatch } from '@/platform/container/react'
import { usePage } from '@/platform/navigation/use_page'
import type { LiveViewing } from '../../domain/live_viewing'
import { streamPlanProvider } from '../../hosting/presentation/stream_plan'
import { newStreamLocation } from '../../live_locations'
import { liveRoomProvider } from '../../presentation/live_room'
import { liveViewerProvider } from '../../presentation/live_viewer'
import styles from '../../presentation/widgets/live_screen.module.css'
import { useLiveVideos } from '../../stage/presentation/use_live_videos'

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

/**
 * An error without text, or a phase other than 'lost', falls back to the general sentence.
 */
export const whyLost = (l10n: AppLocalizations, viewing: LiveViewing) =>
  (viewing.phase === 'lost' && viewing.error?.text(l10n)) || l10n.of(lossTexts).lost

/** Why there is no picture, and the way back to it. */
export function LiveLoss({ streamId }: { streamId: string }) {
  const l10n = useLocalizations()
  const t = l10n.of(lossTexts)
  const { nav } = usePage()
  const scope = useScope()
  const plan = useOperations(streamPlanProvider)
  const viewing = useWatch(liveViewerProvider(streamId))
  const viewer = useOperations(liveViewerProvider(streamId))
  // Videos are listened to only while watching; in other phases the hook gets undefined and
  // returns its empty set, so `isStill` is unset.
  const { isStill } = useLiveVideos(viewing.phase === 'watching' ? viewing.media : undefined)
  if (viewing.phase === 'reconnecting' || isStill)
    return (
      <p className={styles.loss} role="status">
        {t.reconnecting}
      </p>
    )
  if (viewing.phase !== 'lost') return null
  const { error } = viewing
  // Reads the room at the moment of the click, so its changes cause no rendering here. Title and
  // visibility go into the plan before the page is replaced, so the new stream page can start from
  // them; without a room the plan stays as it is.
  const host = () => {
    const { value: room } = scope.read(liveRoomProvider(streamId))
    if (room) plan.change({ title: room.stream.title, visibility: room.stream.visibility })
    nav.replace(newStreamLocation())
  }
  // No error or 'live_elsewhere' offers a retry, and 'live_hosting' leads back to hosting. Any
  // other code shows the reason alone.
  return (
    <div className={styles.loss} role="status">
      <p>{whyLost(l10n, viewing)}</p>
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
