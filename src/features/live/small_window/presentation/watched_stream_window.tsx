/*
 * Puts a stream that the member watches into the shared `StreamWindow`, and adds what depends on
 * whether they are on air in it themselves. The room gives the host and the guests, the viewer
 * gives the phase and the media, and the guest provider tells what the member sends. From these
 * the window gets its buttons and what closing does. When the viewer is lost, the stream is closed
 * and the reason shown; when the member is on stage but sends nothing yet, `useCall` offers the
 * way back.
 */
import { useEffect, useEffectEvent } from 'react'
import { useUserActions } from '@/core/errors/react'
import { useLocalizations } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { appForegroundProvider } from '@/core/lifecycle/app_foreground'
import { useOperations, useWatch } from '@/platform/container/react'
import { liveWarningsProvider } from '../../order/presentation/live_warnings'
import { endQuestions } from '../../presentation/end_questions'
import { isOnScreenProvider } from '../../presentation/live_playback_focus'
import { liveRoomProvider } from '../../presentation/live_room'
import { liveViewerProvider } from '../../presentation/live_viewer'
import { openStreamsProvider } from '../../presentation/open_streams'
import { ownStandingProvider } from '../../presentation/own_standing'
import { chatHeardProvider } from '../../presentation/said_lines'
import { liveGuestProvider } from '../../stage/presentation/live_guest'
import { whyLost } from '../../watching/presentation/live_loss'
import { useWatchedTime } from '../../watching/presentation/watched_time'
import { StreamWindow, type StreamWindowPlace, useEndInWindow, useExpand, useQuestion } from './stream_window'

const windowTexts = texts({
  en: { called: 'The host is taking you on air. Go back to the stream', open: 'Open' },
  ru: { called: 'Ведущий берёт вас в эфир. Вернитесь к трансляции', open: 'Открыть' },
})

/** A stream that the member watches while they read elsewhere. What is over says so, and is gone. */
export default function WatchedStreamWindow({
  streamId,
  ...place
}: StreamWindowPlace & { streamId: string }) {
  const l10n = useLocalizations()
  const { showFeedback } = useUserActions()
  const { guest: question } = l10n.of(endQuestions)
  const { close } = useOperations(openStreamsProvider)
  // Only the subscription matters here and in the next line; neither value is used.
  useWatch(liveWarningsProvider(streamId))
  useWatch(chatHeardProvider(streamId))
  const stream = useWatch(liveRoomProvider(streamId), ({ value }) => value?.stream)
  const viewing = useWatch(liveViewerProvider(streamId))
  const { leave } = useOperations(liveViewerProvider(streamId))
  // Watched here, too, so that guests stay on stage when they leave the screen of the stream.
  const onAir = useWatch(liveGuestProvider(streamId))
  const guest = useOperations(liveGuestProvider(streamId))
  const mayEnd = useQuestion(onAir !== undefined)
  const { isMinimised, isInFront } = place
  const open = useExpand(streamId)
  // `StreamWindow` draws nothing for a stream that is not in front, so the flag is false then,
  // too.
  useWatchedTime(streamId, isMinimised && isInFront)
  useCall(streamId, open)
  const isLost = viewing.phase === 'lost'
  // A loss while the screen of the stream is open does not run this; it runs once the stream is
  // minimised, or if it was minimised just before.
  useEndInWindow(isMinimised, isLost, () => {
    close(streamId)
    void showFeedback(whyLost(l10n, viewing))
  })
  // Stays below the hooks: `useEndInWindow` has to run in the very render in which `isLost` turns
  // true, although nothing is drawn any more.
  if (!stream || isLost) return null
  const { host, guests } = stream
  const leaveAir = async () => {
    if (await mayEnd(question)) guest.leave()
  }
  // Not minimised, closing is the viewer's `leave`. Minimised and on air, it asks and then leaves
  // only the stage, without `close`. Minimised and just watching, it closes the stream.
  const end = !isMinimised ? leave : onAir ? leaveAir : () => close(streamId)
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
      closeAs={isMinimised && onAir ? 'leaveAir' : 'close'}
      {...(onAir && {
        microphone: {
          isOn: onAir.microphoneOn && !onAir.isMuted,
          toggle: guest.toggleMicrophone,
        },
        camera: { isOn: onAir.cameraOn, toggle: guest.toggleCamera },
      })}
    />
  )
}

/** The member is on stage, but neither camera nor microphone opens for the first time elsewhere: they are called back. */
function useCall(streamId: string, open: () => void) {
  const t = useLocalizations().of(windowTexts)
  const { showFeedback } = useUserActions()
  const isOnStage = useWatch(ownStandingProvider(streamId), standing => standing === 'onAir')
  const isSent = useWatch(liveGuestProvider(streamId), onAir => onAir !== undefined)
  const isElsewhere = !useWatch(isOnScreenProvider(streamId))
  const isCalled = useWatch(appForegroundProvider) && isElsewhere && isOnStage && !isSent
  const call = useEffectEvent(() => void showFeedback(t.called, { label: t.open, run: open }))
  // Runs when `isCalled` changes, so one message for each turn to true. A member who leaves the
  // app and returns, still on stage and sending nothing, is told again.
  useEffect(() => {
    if (isCalled) call()
  }, [isCalled])
}
