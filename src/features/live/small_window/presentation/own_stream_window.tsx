import { sessionUserIdProvider } from '@/core/auth/session'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { useOperations, useScope, useWatch } from '@/platform/container/react'
import { liveHostProvider } from '../../hosting/presentation/live_host'
import { livePreviewsProvider } from '../../hosting/presentation/live_previews'
import { liveWarningsProvider } from '../../order/presentation/live_warnings'
import { endQuestions } from '../../presentation/end_questions'
import { liveGuestsProvider } from '../../presentation/live_room'
import { openStreamsProvider } from '../../presentation/open_streams'
import { chatHeardProvider } from '../../presentation/said_lines'
import { StreamWindow, type StreamWindowPlace, useEndInWindow, useExpand, useQuestion } from './stream_window'

const ownTexts = texts({ en: { title: 'Your stream' }, ru: { title: 'Ваш эфир' } })

/** The member's own stream while they do something else. What has ended it against their will, its screen tells. */
export default function OwnStreamWindow(place: StreamWindowPlace) {
  const t = useTexts(ownTexts)
  const { host: question } = useTexts(endQuestions)
  const { isMinimised } = place
  const { phase, endProgress, media, streamId: id, microphoneOn } = useWatch(liveHostProvider)
  const isStarting = phase === 'starting'
  const isOnAir = phase === 'live' || phase === 'reconnecting'
  const mayEnd = useQuestion(isOnAir)
  // Its room is not read before it is on air: it would go on saying that the stream has not begun.
  const streamId = isStarting ? undefined : id
  const { end, toggleMicrophone } = useOperations(liveHostProvider)
  const { close } = useOperations(openStreamsProvider)
  const scope = useScope()
  useWatch(livePreviewsProvider)
  useWatch(liveWarningsProvider(streamId))
  useWatch(chatHeardProvider(streamId))
  const myId = useWatch(sessionUserIdProvider) ?? ''
  const guests = useWatch(liveGuestsProvider(streamId))
  const open = useExpand()
  useEndInWindow(isMinimised, phase === 'ended' && endProgress !== 'pending', () => {
    if (endProgress === 'confirmed') close(undefined)
    else open()
  })
  const endAsked = async () => {
    if (await mayEnd(question)) await end()
  }
  if (!isStarting && !isOnAir) return null
  return (
    <StreamWindow
      {...place}
      streamId={streamId}
      open={open}
      title={t.title}
      hostId={myId}
      guests={guests}
      media={media}
      // A stream that has not begun yet need not be ended.
      close={isStarting ? () => scope.invalidate(liveHostProvider) : endAsked}
      closeAs="end"
      microphone={{ isOn: microphoneOn, toggle: toggleMicrophone }}
    />
  )
}
