/*
 * Lays a sharper picture of the framed piece over the preview of the whole photo. The preview is
 * there from the start; the piece is requested when the frame's numbers change and appears once it
 * has loaded. If loading fails, whatever was shown before stays.
 */
import { useEffect, useState } from 'react'
import type { PhotoCrop } from '@/platform/photos/photo_edit'
import type { OpenedPhoto } from '@/platform/photos/photos'
import type { Frame } from '../../domain/edit/frame'
import { useLocalAddress } from '../../presentation/use_local_address'
import styles from './photo_picture.module.css'

/** The whole photo, and over it, sharper, the piece that is in the frame. */
export function PhotoPicture({ photo, frame }: { photo: OpenedPhoto; frame: Frame }) {
  // Place and picture are kept together, so an older piece still lies where it belongs while the
  // next one loads.
  const [piece, setPiece] = useState<{ place: PhotoCrop; picture: Blob }>()
  const { left, top, width, height } = frame

  useEffect(() => {
    // For a large piece, the preview is sharp enough.
    if (Math.max(width, height) > 0.75) return undefined
    // Answers may come in another order than the requests; one for a former frame is dropped.
    let isCurrent = true
    const place = { left, top, width, height }
    photo.show(place).then(
      picture => isCurrent && setPiece({ place, picture }),
      () => {},
    )
    return () => {
      isCurrent = false
    }
  }, [photo, left, top, width, height])

  return (
    <div className={styles.photo}>
      <Picture content={photo.preview} />
      {piece && (
        <div className={styles.piece} style={insetOf(piece.place)}>
          <Picture content={piece.picture} />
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

function Picture({ content }: { content: Blob }) {
  const address = useLocalAddress(content)
  return address && <img src={address} alt="" decoding="sync" />
}
