import { isOnItsSide, type PhotoCrop, type PhotoEdit, type Size } from '@/platform/photos/photo_edit'

/** The piece that is shown, and how it is turned and mirrored. */
export type Frame = Required<Omit<PhotoEdit, 'colorMatrix'>>

export const wholeFrame: Frame = {
  left: 0,
  top: 0,
  width: 1,
  height: 1,
  quarterTurns: 0,
  flipHorizontal: false,
  flipVertical: false,
}

export const turnLeft = (frame: Frame): Frame => ({ ...frame, quarterTurns: (frame.quarterTurns + 3) % 4 })

/** Swaps left and right as the member sees them: in a picture on its side, those are its own up and down. */
export const mirror = (frame: Frame): Frame =>
  isOnItsSide(frame)
    ? { ...frame, flipVertical: !frame.flipVertical }
    : { ...frame, flipHorizontal: !frame.flipHorizontal }

/** The size of the whole picture as it is turned. */
export const turnedSize = (frame: Frame, { width, height }: Size): Size =>
  isOnItsSide(frame) ? { width: height, height: width } : { width, height }

/** Where the piece lies in the picture that the member sees, turned and mirrored. */
export function seenPiece({ quarterTurns, flipHorizontal, flipVertical, ...piece }: Frame): PhotoCrop {
  const { left, top, width, height } = piece
  const mirrored = {
    left: flipHorizontal ? 1 - left - width : left,
    top: flipVertical ? 1 - top - height : top,
    width,
    height,
  }
  return turn(mirrored, quarterTurns)
}

/** The same turns, with another piece of what the member sees. */
export function withSeenPiece(frame: Frame, seen: PhotoCrop): Frame {
  const { left, top, width, height } = turn(seen, 4 - frame.quarterTurns)
  return {
    ...frame,
    left: within(frame.flipHorizontal ? 1 - left - width : left),
    top: within(frame.flipVertical ? 1 - top - height : top),
    width,
    height,
  }
}

/** Rounding must not lead out of the picture. */
const within = (start: number) => Math.max(0, start)

const turn = (piece: PhotoCrop, quarterTurns: number): PhotoCrop =>
  quarterTurns % 4 === 0 ? piece : turn(turnOnce(piece), quarterTurns - 1)

const turnOnce = ({ left, top, width, height }: PhotoCrop): PhotoCrop => ({
  left: 1 - top - height,
  top: left,
  width: height,
  height: width,
})

/** The largest piece of this form around the same middle; it leaves the picture nowhere. */
export function reshape(piece: PhotoCrop, form: number, picture: Size): PhotoCrop {
  // In fractions of the picture, a square is not square.
  const ratio = (form * picture.height) / picture.width
  const area = Math.max(piece.width / ratio, piece.height)
  const height = Math.min(1, area, 1 / ratio)
  const width = Math.min(1, height * ratio)
  const place = (start: number, length: number, now: number) =>
    Math.min(1 - now, Math.max(0, start + (length - now) / 2))
  return {
    left: place(piece.left, piece.width, width),
    top: place(piece.top, piece.height, height),
    width,
    height,
  }
}
