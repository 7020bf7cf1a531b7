/*
 * Shows the host's running stream in the small window and decides where to lead once that stream
 * is over. The host controller supplies phase, media and microphone, and its operations become the
 * window's buttons. Outside the live and reconnecting phases nothing is drawn, but the hooks still
 * run, so the effect can react to the end.
 */
import { useEffect, useEffectEvent } from 'react'
import { sessionUserIdProvider } from '@/core/auth/session'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { openPagesProvider } from '@/core/navigation/open_pages'
import { useOperations, useWatch } from '@/platform/container/react'
import { newStreamLocation } from '../../live_locations'
import { liveGuestsProvider } from '../live_room'
import { openStreamsProvider } from '../open_streams'
import { liveWarningsProvider } from '../order/live_warnings'
import { StreamWindow, type StreamWindowPlace } from '../stream_window'
import { liveHostProvider } from './live_host'
import { livePreviewsProvider } from './live_previews'

const ownTexts = texts({ en: { title: 'Your stream' }, ru: { title: 'Ваш эфир' } })

/** The member's own stream while they do something else. What has ended it against their will, its screen tells. */
export default function OwnStreamWindow(place: StreamWindowPlace) {
  const t = useTexts(ownTexts)
  const { isMinimised } = place
  const { phase, endProgress, media, streamId, microphoneOn } = useWatch(liveHostProvider)
  const { end, toggleMicrophone } = useOperations(liveHostProvider)
  const { close } = useOperations(openStreamsProvider)
  // The results of this watch and the next are not used; they are watched for as long as this
  // component is mounted, even while it renders nothing.
  useWatch(livePreviewsProvider)
  useWatch(liveWarningsProvider(streamId))
  const openPages = useWatch(openPagesProvider)
  const myId = useWatch(sessionUserIdProvider) ?? ''
  const guests = useWatch(liveGuestsProvider(streamId))
  // An end that is still pending doesn't count yet, because `goAway` chooses its way by how the
  // end turned out.
  const isOver = phase === 'ended' && endProgress !== 'pending'
  // As an effect event it reads the latest `endProgress` and `openPages` without making them
  // dependencies, so a change in either doesn't run the effect again.
  const goAway = useEffectEvent(() => {
    if (endProgress === 'confirmed') close(undefined)
    else void openPages()?.push(newStreamLocation())
  })
  useEffect(() => {
    if (isMinimised && isOver) goAway()
  }, [isMinimised, isOver])
  if (phase !== 'live' && phase !== 'reconnecting') return null
  return (
    <StreamWindow
      {...place}
      streamId={streamId}
      location={newStreamLocation()}
      title={t.title}
      hostId={myId}
      guests={guests}
      media={media}
      close={end}
      microphone={{ isOn: microphoneOn, toggle: toggleMicrophone }}
    />
  )
}
