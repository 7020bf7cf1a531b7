/*
 * Gathers what the small window needs about a watched stream: the room gives host and guests, the
 * viewer gives phase and media, and the guest provider gives the controls of a member on stage.
 * These go as props to the stream window. What its close button does depends on where the window
 * stands, and a lost connection takes the stream out of the open ones with a word on the reason.
 */
import { useUserActions } from '@/core/errors/react'
import { useLocalizations } from '@/core/l10n/react'
import { useOperations, useWatch } from '@/platform/container/react'
import { endQuestions } from './end_questions'
import { liveGuestProvider } from './guest/live_guest'
import { liveRoomProvider } from './live_room'
import { liveViewerProvider } from './live_viewer'
import { openStreamsProvider } from './open_streams'
import { liveWarningsProvider } from './order/live_warnings'
import { StreamWindow, type StreamWindowPlace, useEndInWindow, useExpand, useQuestion } from './stream_window'
import { useWatchedTime } from './watched_time'
import { whyLost } from './widgets/live_loss'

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
  // Whoever is on stage stays there.
  const onAir = useWatch(liveGuestProvider(streamId))
  const guest = useOperations(liveGuestProvider(streamId))
  const { isMinimised, isInFront, page } = place
  const open = useExpand(page, streamId)
  useWatchedTime(streamId, isMinimised && isInFront)
  const isLost = viewing.phase === 'lost'
  // The entry is closed without waiting for the feedback, whose promise is dropped on purpose. The
  // reason is read from the same viewing state that set the lost flag.
  useEndInWindow(isMinimised, isLost, () => {
    close(streamId)
    void showFeedback(whyLost(l10n, viewing))
  })
  // Stands below the hooks, which must run in the same order on each render. It also covers the
  // time in which the room has no value yet.
  if (!stream || isLost) return null
  const { host, guests } = stream
  // Closing means this only when the window is minimised over a page: the member is asked first,
  // and a refusal leaves them on air. Not minimised, closing leaves the viewer; minimised without
  // a page, it closes the open stream.
  const leaveAir = async () => {
    if (await mayEnd(question)) guest.leave()
  }
  // Over another page there is but what is sent.
  const end = !isMinimised ? leave : page ? leaveAir : () => close(streamId)
  // Without a guest state, neither control is passed. With one, a microphone that is on but muted
  // shows as off and has no toggle, while the camera can still be switched.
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
