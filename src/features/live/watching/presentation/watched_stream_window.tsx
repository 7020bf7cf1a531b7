import { useUserActions } from '@/core/errors/react'
import { useLocalizations } from '@/core/l10n/react'
import { useOperations, useWatch } from '@/platform/container/react'
import { liveWarningsProvider } from '../../order/presentation/live_warnings'
import { endQuestions } from '../../presentation/end_questions'
import { liveRoomProvider } from '../../presentation/live_room'
import { openStreamsProvider } from '../../presentation/open_streams'
import {
  StreamWindow,
  type StreamWindowPlace,
  useEndInWindow,
  useExpand,
  useQuestion,
} from '../../presentation/stream_window'
import { liveGuestProvider } from '../../stage/presentation/live_guest'
import { whyLost } from './live_loss'
import { liveViewerProvider } from './live_viewer'
import { useWatchedTime } from './watched_time'

/** A stream that the member watches while they read elsewhere. What is over says so, and is gone. */
export default function WatchedStreamWindow({
  streamId,
  ...place
}: StreamWindowPlace & { streamId: string }) {
  const l10n = useLocalizations()
  const { showFeedback } = useUserActions()
  const { guest: question } = l10n.of(endQuestions)
  const mayEnd = useQuestion()
  const { close } = useOperations(openStreamsProvider)
  useWatch(liveWarningsProvider(streamId))
  const stream = useWatch(liveRoomProvider(streamId), ({ value }) => value?.stream)
  const viewing = useWatch(liveViewerProvider(streamId))
  const { leave } = useOperations(liveViewerProvider(streamId))
  // Watched here, too, so that guests stay on stage when they leave the screen of the stream.
  const onAir = useWatch(liveGuestProvider(streamId))
  const guest = useOperations(liveGuestProvider(streamId))
  const { isMinimised, isInFront, page } = place
  const open = useExpand(page, streamId)
  useWatchedTime(streamId, isMinimised && isInFront)
  const isLost = viewing.phase === 'lost'
  useEndInWindow(isMinimised, isLost, () => {
    close(streamId)
    void showFeedback(whyLost(l10n, viewing))
  })
  if (!stream || isLost) return null
  const { host, guests } = stream
  const leaveAir = async () => {
    if (await mayEnd(question)) guest.leave()
  }
  // If the screen of the stream is still open below, the member is on stage, and leaves only that.
  const end = !isMinimised ? leave : page ? leaveAir : () => close(streamId)
  return (
    <StreamWindow
      {...place}
      streamId={streamId}
      open={open}
      title={host.displayName}
      hostId={host.id}
      guests={guests}
      media={viewing.phase === 'watching' ? viewing.media : undefined}
      close={end}
      closeAs={isMinimised && page ? 'leaveAir' : 'close'}
      {...(onAir && {
        microphone: {
          isOn: onAir.microphoneOn && !onAir.isMuted,
          toggle: onAir.isMuted ? undefined : guest.toggleMicrophone,
        },
        camera: { isOn: onAir.cameraOn, toggle: guest.toggleCamera },
      })}
    />
  )
}
