import { useEffect, useLayoutEffect, useRef, useState } from 'react'
import type { PhotoCrop } from '@/platform/photos/photo_edit'
import type { OpenedPhoto } from '@/platform/photos/photos'
import type { Frame } from '../../domain/edit/frame'
import styles from './photo_picture.module.css'

/** The whole photo, and over it, sharper, the piece that is in the frame. */
export function PhotoPicture({ photo, frame }: { photo: OpenedPhoto; frame: Frame }) {
  const [piece, setPiece] = useState<{ place: PhotoCrop; picture: ImageBitmap }>()
  const { left, top, width, height } = frame

  useEffect(() => {
    // For a large piece, the preview is sharp enough.
    if (Math.max(width, height) > 0.75) return undefined
    let isCurrent = true
    const place = { left, top, width, height }
    photo.show(place).then(
      picture => (isCurrent ? setPiece({ place, picture }) : picture.close()),
      () => {},
    )
    return () => {
      isCurrent = false
    }
  }, [photo, left, top, width, height])

  return (
    <div className={styles.photo}>
      <Canvas picture={photo.preview} />
      {piece && (
        <div className={styles.piece} style={insetOf(piece.place)}>
          <Canvas picture={piece.picture} />
        </div>
      )}
    </div>
  )
}

const insetOf = ({ left, top, width, height }: PhotoCrop) => ({
  left: `${100 * left}%`,
  top: `${100 * top}%`,
  width: `${100 * width}%`,
  height: `${100 * height}%`,
})

function Canvas({ picture }: { picture: ImageBitmap }) {
  const canvas = useRef<HTMLCanvasElement>(null)
  useLayoutEffect(() => {
    // Handed over, not drawn: a copy of a large photo holds up the page. Afterwards nothing is left of it here.
    if (picture.width > 0) canvas.current!.getContext('bitmaprenderer')!.transferFromImageBitmap(picture)
  }, [picture])
  return <canvas ref={canvas} />
}
