/*
 * Draws a stream in compact form, its stage with the canvas over it, inside the picture-in-picture
 * window, and decides whether that window shows at all. The media of the stream become videos,
 * while the call phase and the member's preference settle what is drawn. With the preference off,
 * a minimised stream leads back to its own page instead. That runs as an effect before the early
 * return, so it also works for a stream that is not in front.
 */
import { type ComponentProps, useEffect, useEffectEvent } from 'react'
import { Spinner } from '@/app/widgets/button/button'
import { PipWindow } from '@/app/widgets/pip/pip_window'
import { openPagesProvider } from '@/core/navigation/open_pages'
import { pipEnabledProvider } from '@/core/pip/pip_preferences'
import { callControllerProvider } from '@/features/calls/presentation/call_controller/call_controller'
import type { UserSummary } from '@/features/people/domain/user_summary'
import { useWatch } from '@/platform/container/react'
import type { WatchedMedia } from '../domain/live_media'
import { LiveCanvasView } from './canvas/live_canvas_view'
import { LiveStage } from './widgets/live_stage'
import { useLiveVideos } from './widgets/use_live_videos'

export interface StreamWindowPlace {
  isMinimised: boolean
  /** Of two that go on, one is to be seen. */
  isInFront: boolean
}

interface StreamWindowProps
  extends StreamWindowPlace,
    Pick<ComponentProps<typeof PipWindow>, 'title' | 'close' | 'microphone' | 'camera'> {
  streamId: string | undefined
  /** Of its screen. */
  location: string
  hostId: string
  guests: readonly UserSummary[]
  media: WatchedMedia | undefined
}

/** A stream beside what the member does in the meantime. A call has the window before it. */
export function StreamWindow({
  streamId,
  location,
  isInFront,
  hostId,
  guests,
  media,
  ...window
}: StreamWindowProps) {
  const { isMinimised } = window
  const videos = useLiveVideos(media)
  const openPages = useWatch(openPagesProvider)
  // The selector reduces the call to a boolean, so every phase but idle counts as a call.
  const isCalling = useWatch(callControllerProvider, ({ phase }) => phase !== 'idle')
  const isEnabled = useWatch(pipEnabledProvider)
  const open = () => void openPages()?.push(location)
  const comeBack = useEffectEvent(open)
  // Over a call it would hide who listens.
  const comesBack = isMinimised && !isEnabled && !isCalling
  // Depends on the boolean alone: a new location does not push the page again, since the effect
  // event reads the latest one. If a call ends while the stream is minimised and the preference is
  // off, this turns true and the page opens then.
  useEffect(() => {
    if (comesBack) comeBack()
  }, [comesBack])
  if (isCalling || !isInFront) return null
  const waiting = <Spinner size={28} stroke={3} />
  const view = (
    <>
      <LiveStage hostId={hostId} guests={guests} videos={videos} waiting={waiting} isCompact />
      {streamId && <LiveCanvasView streamId={streamId} isCompact />}
    </>
  )
  // With the preference off, the window gets no host video but still its view.
  return <PipWindow {...window} view={view} open={open} video={isEnabled ? videos.host : undefined} />
}
