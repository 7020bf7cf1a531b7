import { type CSSProperties, type ReactNode, useLayoutEffect, useRef, useState } from 'react'
import { Zoom } from '@/app/widgets/zoom_view/zoom'
import { ZoomView } from '@/app/widgets/zoom_view/zoom_view'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import type { PhotoCrop, Size } from '@/platform/photos/photo_edit'
import { type Frame, seenPiece, turnedSize } from '../../domain/edit/frame'
import { CropFrame } from './crop_frame'
import styles from './framed_picture.module.css'
import { glide, type PicturePlace, placeOf } from './glide'

const pictureTexts = texts({ en: 'Photo or video', ru: 'Фото или видео' })

interface FramedPictureProps {
  /** The size of the whole picture, before it was turned. */
  size: Size
  frame: Frame
  /** While it is being framed, what lies beside the frame is seen as well, and fingers move it. */
  reframe?: ((piece: PhotoCrop) => void) | undefined
  /** The open tool. With another one, there is more or less room for the picture. */
  tool: string | undefined
  /** The member can give the frame any form, by its handles. */
  hasHandles?: boolean
  /** The picture, drawn to fill the box that it gets. */
  picture: ReactNode
  /** What lies over the whole picture. */
  over?: ReactNode
  /** What lies over the frame. */
  children?: ReactNode
}

/** A photo or a video as it is framed, as large as there is room. It glides from one frame to the next. */
export function FramedPicture(props: FramedPictureProps) {
  const { size, frame, tool, reframe, hasHandles = false, picture, over, children } = props
  const t = useTexts(pictureTexts)
  const box = useRef<HTMLDivElement>(null)
  const last = useRef<PicturePlace>(undefined)
  const [zoom] = useState(() => new Zoom(12))
  const turned = turnedSize(frame, size)
  const piece = seenPiece(frame)
  const isOpen = reframe !== undefined

  // biome-ignore lint/correctness/useExhaustiveDependencies: with another frame, or other room around it, it glides.
  useLayoutEffect(() => {
    const element = box.current!
    for (const running of element.getAnimations()) running.cancel()
    const before = last.current && { ...last.current, region: zoom.region }
    last.current = placeOf(element, frame, piece)
    // Fingers have brought the picture here, and it may still be settling: that must not be cut short.
    if (before && isAlike(before, last.current)) return
    zoom.show(piece)
    if (before) glide(element, before, last.current)
  }, [frame, tool])

  const aspect = (piece.width * turned.width) / (piece.height * turned.height)
  return (
    <div className={styles.area} data-open={isOpen || undefined}>
      <div ref={box} className={styles.box} style={{ '--aspect': aspect } as CSSProperties}>
        <ZoomView
          zoom={zoom}
          label={t}
          aspect={turned.width / turned.height}
          covers
          isStill={!isOpen}
          onMoved={() => reframe?.(zoom.piece)}
        >
          <div className={styles.whole}>
            <div className={styles.turned} style={turnsOf(frame, size)}>
              {picture}
            </div>
            {over}
          </div>
        </ZoomView>
        {isOpen && <CropFrame zoom={zoom} hasHandles={hasHandles} reframe={reframe} />}
        {children}
      </div>
    </div>
  )
}

function isAlike(a: PicturePlace, b: PicturePlace) {
  const sides = ['left', 'top', 'width', 'height'] as const
  return (
    a.quarterTurns === b.quarterTurns &&
    a.isMirrored === b.isMirrored &&
    sides.every(side => Math.abs(a.box[side] - b.box[side]) < 0.5) &&
    sides.every(side => Math.abs(a.region[side] - b.region[side]) < 0.001)
  )
}

/** Turned, a picture has the sides of its box the other way round. */
function turnsOf({ quarterTurns, flipHorizontal, flipVertical }: Frame, size: Size): CSSProperties {
  const [across, down] = quarterTurns % 2 ? [size.width / size.height, size.height / size.width] : [1, 1]
  const mirrors = `scale(${flipHorizontal ? -1 : 1}, ${flipVertical ? -1 : 1})`
  return {
    width: `${100 * across}%`,
    height: `${100 * down}%`,
    transform: `translate(-50%, -50%) rotate(${90 * quarterTurns}deg) ${mirrors}`,
  }
}
