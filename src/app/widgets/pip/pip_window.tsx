/*
 * Shows a call or stream in two ways: as a tile over the pages while it is minimised, and through
 * a video element that can go into the platform's picture-in-picture window. The second part is
 * mounted whether or not the tile is there. Its effects work on one element: the player's own if
 * there is one, otherwise the video rendered here, which a track is attached to.
 */
import { useEffect, useEffectEvent, useRef } from 'react'
import { useUserActions } from '@/core/errors/react'
import { reporter } from '@/core/errors/reporter'
import { appForegroundProvider } from '@/core/lifecycle/app_foreground'
import type { PlayerVideo, RoomVideo } from '@/core/livekit/room_video'
import { isShownOutsideProvider } from '@/core/pip/shown_outside'
import { useOperations, useWatch } from '@/platform/container/react'
import { closePictureWindow, followPictureWindow, openPictureWindow } from '@/platform/screen/picture_window'
import { offerMediaControls } from '@/platform/sound/media_controls'
import { AbovePages } from '../above_pages/above_pages'
import { KeepScreenOn } from '../keep_screen_on/keep_screen_on'
import { PipRoom, PipTile, type PipTileProps } from './pip_tile'
import styles from './pip_tile.module.css'

interface PipWindowProps extends PipTileProps {
  /** The call or stream shows in a tile over the pages, not on its own screen. */
  isMinimised: boolean
  /** What the phone's own window shows when the member leaves the app. */
  video: RoomVideo | PlayerVideo | undefined
}

/** A call or a stream goes on in a small window while the member does something else. */
export function PipWindow({ isMinimised, video, ...tile }: PipWindowProps) {
  return (
    <AbovePages place="tile">
      <PipRoom>
        {isMinimised && <KeepScreenOn />}
        {isMinimised && <PipTile {...tile} />}
        <OutsideWindow {...tile} video={video} />
      </PipRoom>
    </AbovePages>
  )
}

/** The small window over other apps, on phones that have such windows. */
function OutsideWindow(props: Omit<PipWindowProps, 'isMinimised' | 'view'>) {
  const { title, close, video, microphone, camera } = props
  const { runUserAction } = useUserActions()
  const isInFront = useWatch(appForegroundProvider)
  const { show } = useOperations(isShownOutsideProvider)
  const picture = useRef<HTMLVideoElement>(null)
  // A track needs an element to draw into, while a player brings its own. Without a video both are
  // undefined, and the effects fall back on the element below.
  const track = video && 'track' in video ? video.track : undefined
  const playing = video && 'player' in video ? video.player.element : undefined
  useEffect(() => {
    const element = picture.current!
    track?.attach(element)
    return () => void track?.detach(element)
  }, [track])
  useEffect(() => {
    const element = playing ?? picture.current!
    const stop = followPictureWindow(element, show)
    // The flag is reset by hand, because a window still open when the element changes or unmounts
    // would otherwise leave it set.
    return () => {
      stop()
      show(false)
      void closePictureWindow(element)
    }
  }, [show, playing])
  useEffect(() => {
    if (isInFront) void closePictureWindow(playing ?? picture.current!)
  }, [isInFront, playing])

  // Reads the props of the latest render, so a new close or toggle function needs no new offer of
  // controls. An operation without a function does nothing.
  const press = useEffectEvent((operation: 'close' | 'microphone' | 'camera') => {
    const run = { close, microphone: microphone?.toggle, camera: camera?.toggle }[operation]
    void runUserAction(() => run?.())
  })
  const hasPicture = video !== undefined
  // Undefined means there is no such switch, false that it is off. A muted microphone gives false
  // and keeps its control; a missing one gets none. As plain values they also spare a new offer
  // when only the objects around them change.
  const [hears, films] = [microphone?.isOn, camera?.isOn]
  useEffect(
    () =>
      offerMediaControls({
        title,
        isMicrophoneOn: hears,
        isCameraOn: films,
        run: {
          hangup: () => press('close'),
          ...(hears !== undefined && { togglemicrophone: () => press('microphone') }),
          ...(hasPicture && {
            ...(films !== undefined && { togglecamera: () => press('camera') }),
            enterpictureinpicture: () =>
              openPictureWindow(playing ?? picture.current!).catch(error =>
                reporter.reportError(error, 'PiP start'),
              ),
          }),
        },
      }),
    [title, hears, films, hasPicture, playing],
  )
  // Rendered even without a video, since the effects count on the ref being filled.
  return <video ref={picture} className={styles.outside} playsInline muted inert />
}
