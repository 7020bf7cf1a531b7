type Action = 'hangup' | 'togglemicrophone' | 'togglecamera' | 'enterpictureinpicture'

/** What the phone offers outside of the page: on its lock screen, or in its floating window. */
interface MediaControls {
  readonly title: string
  readonly isMicrophoneOn: boolean | undefined
  readonly isCameraOn: boolean | undefined
  /** The last one is asked for when the member leaves the page, and would like to go on seeing. */
  readonly run: Partial<Record<Action, () => void>>
}

/** Offers these controls until the returned function is called. */
export function offerMediaControls({ title, isMicrophoneOn, isCameraOn, run }: MediaControls): () => void {
  const { mediaSession: session } = navigator
  if (!session) return () => {}
  const handle = (action: string, handler: (() => void) | null) => {
    try {
      session.setActionHandler(action as MediaSessionAction, handler)
    } catch {
      // This browser does not know it.
    }
  }
  session.metadata = new MediaMetadata({ title })
  for (const [action, handler] of Object.entries(run)) handle(action, handler)
  // A switch is not shown before it has a state. Some browsers promise one, and refuse it to a page in the background.
  const shown = [
    session.setMicrophoneActive?.(isMicrophoneOn ?? false),
    session.setCameraActive?.(isCameraOn ?? false),
  ]
  void Promise.allSettled(shown)
  return () => {
    session.metadata = null
    for (const action of Object.keys(run)) handle(action, null)
  }
}
