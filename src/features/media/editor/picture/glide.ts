import type { PhotoCrop } from '@/platform/photos/photo_edit'
import type { Frame } from '../../domain/edit/frame'

/** Where a picture lies on the screen, by the box that shows a piece of it. */
export interface PicturePlace {
  readonly box: DOMRect
  readonly region: PhotoCrop
  readonly quarterTurns: number
  readonly isMirrored: boolean
}

export const placeOf = (box: HTMLElement, frame: Frame, region: PhotoCrop): PicturePlace => ({
  box: box.getBoundingClientRect(),
  region,
  quarterTurns: frame.quarterTurns,
  isMirrored: frame.flipHorizontal !== frame.flipVertical,
})

/** Moves a box that lies in its new place from where its picture lay before: the eye can follow. */
export function glide(element: HTMLElement, from: PicturePlace, to: PicturePlace) {
  const before = pictureIn(from)
  const after = pictureIn(to)
  const turns = ((from.quarterTurns - to.quarterTurns + 5) % 4) - 1
  const scale = before.width / (turns % 2 === 0 ? after.width : after.height)
  const mirror = from.isMirrored === to.isMirrored ? 1 : -1
  const way = `translate(${before.x - after.x}px, ${before.y - after.y}px)`
  const transformOrigin = `${after.x - to.box.left}px ${after.y - to.box.top}px`
  element.animate(
    [
      { transformOrigin, transform: `${way} rotate(${90 * turns}deg) scale(${scale * mirror}, ${scale})` },
      { transformOrigin, transform: 'translate(0) rotate(0deg) scale(1, 1)' },
    ],
    { duration: 300, easing: 'cubic-bezier(0.2, 0, 0, 1)' },
  )
}

/** The middle and the size of the whole picture. */
function pictureIn({ box, region }: PicturePlace) {
  const width = box.width / region.width
  const height = box.height / region.height
  return {
    width,
    height,
    x: box.left + (0.5 - region.left) * width,
    y: box.top + (0.5 - region.top) * height,
  }
}
