import { type ComponentProps, useEffect, useEffectEvent, useRef } from 'react'
import { Spinner } from '@/app/widgets/button/button'
import type { Question } from '@/app/widgets/dialogs/confirm_dialog'
import { dialogsAbovePagesProvider } from '@/app/widgets/dialogs/use_dialogs'
import { PipWindow } from '@/app/widgets/pip/pip_window'
import { appForegroundProvider } from '@/core/lifecycle/app_foreground'
import { openPagesProvider } from '@/core/navigation/open_pages'
import { pipEnabledProvider } from '@/core/pip/pip_preferences'
import { callControllerProvider } from '@/features/calls/presentation/call_controller/call_controller'
import type { UserSummary } from '@/features/people/domain/user_summary'
import { useScope, useWatch } from '@/platform/container/react'
import type { Page } from '@/platform/navigation/page'
import type { WatchedMedia } from '../../domain/live_media'
import { newStreamLocation, streamLocation } from '../../live_locations'
import { useWithdrawal } from '../../presentation/end_questions'
import type { StreamPlace } from '../../presentation/open_streams'
import { LiveStage } from '../../stage/presentation/live_stage'
import { useLiveVideos } from '../../stage/presentation/use_live_videos'
import { LiveCanvasView } from '../../words/presentation/live_canvas_view'

export interface StreamWindowPlace extends StreamPlace {
  /** The screen of the stream, perhaps under others; undefined when it was closed. */
  page: Page | undefined
}

/** Brings a stream back to its screen, above whatever is open; without an id, the member's own. */
export function useExpand(streamId?: string) {
  const openPages = useWatch(openPagesProvider)
  return () => void openPages()?.push(streamId === undefined ? newStreamLocation() : streamLocation(streamId))
}

/** Asks before a tap on the small window ends what `isOn`. */
export function useQuestion(isOn: boolean) {
  const scope = useScope()
  const withdrawal = useWithdrawal(isOn)
  return async (question: Omit<Question, 'destructive' | 'withdrawn'>) => {
    const dialogs = scope.read(dialogsAbovePagesProvider)()
    // In the phone's own small window, outside of the app, nobody would see the question.
    return (
      !dialogs ||
      !scope.read(appForegroundProvider) ||
      dialogs.showConfirmDialog({ ...question, withdrawn: withdrawal() })
    )
  }
}

/** Calls `tell` when a stream ends in the small window, where no screen says so. */
export function useEndInWindow(isMinimised: boolean, isOver: boolean, tell: () => void) {
  const wasMinimised = useRef(false)
  const hasEnded = useEffectEvent(tell)
  useEffect(() => {
    if (isOver && (isMinimised || wasMinimised.current)) hasEnded()
    wasMinimised.current = isMinimised && !isOver
  }, [isMinimised, isOver])
}

interface StreamWindowProps
  extends StreamWindowPlace,
    Pick<ComponentProps<typeof PipWindow>, 'title' | 'close' | 'closeAs' | 'microphone' | 'camera'> {
  streamId: string | undefined
  /** Leads back to the screen of the stream. */
  open: () => void
  hostId: string
  guests: readonly UserSummary[]
  media: WatchedMedia | undefined
}

/** A stream in the small window, beside what the member does in the meantime. A call comes first there. */
export function StreamWindow({
  streamId,
  page,
  isInFront,
  isUnasked,
  hostId,
  guests,
  media,
  ...window
}: StreamWindowProps) {
  const { isMinimised, open } = window
  const videos = useLiveVideos(media)
  const call = useWatch(callControllerProvider, ({ phase }) => phase)
  // What the member sends goes on until they accept the call.
  const isRinging = call === 'incoming' && window.microphone !== undefined
  const isCalling = call !== 'idle' && !isRinging
  const isEnabled = useWatch(pipEnabledProvider)
  const comeBack = useEffectEvent(open)
  // Without small windows, a stream goes back to its screen, but not over a call, or over what a message has opened.
  const comesBack = isMinimised && !isUnasked && !isEnabled && !isCalling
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
  return (
    <PipWindow
      {...window}
      view={view}
      // A call has its buttons at the bottom.
      corner={isRinging ? 'top' : isUnasked ? 'bottom' : undefined}
      video={isEnabled ? videos.host : undefined}
    />
  )
}
