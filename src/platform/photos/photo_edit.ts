/** A piece of a photo, in fractions of its width and height. */
export interface PhotoCrop {
  readonly left: number
  readonly top: number
  readonly width: number
  readonly height: number
}

/** What becomes of a photo: the piece is mirrored first and turned after. What is left out stays as it is. */
export interface PhotoEdit extends PhotoCrop {
  /** Clockwise. */
  readonly quarterTurns?: number
  readonly flipHorizontal?: boolean
  readonly flipVertical?: boolean
  /** By rows: the new red, green, blue and opacity, each as parts of these four and a last part that is added. */
  readonly colorMatrix?: readonly number[]
}

export interface Size {
  readonly width: number
  readonly height: number
}

export const wholePhoto: PhotoCrop = { left: 0, top: 0, width: 1, height: 1 }

const longestSide = 4096
const rounding = 1e-12

export function checkPhotoEdit({ left, top, width, height, colorMatrix }: PhotoEdit) {
  const isInside = (start: number, length: number) =>
    start >= 0 && start < 1 && length > 0 && start + length <= 1 + rounding
  if (!isInside(left, width) || !isInside(top, height))
    throw new RangeError('Invalid source-relative photo crop')
  if (colorMatrix && (colorMatrix.length !== 20 || !colorMatrix.every(Number.isFinite)))
    throw new RangeError('Invalid photo color matrix')
}

/** The size of the print, in whole pixels. A small photo is not made larger. */
export function printSize(photo: Size, shortSide: number, edit: PhotoEdit = wholePhoto): Size {
  const width = edit.width * photo.width
  const height = edit.height * photo.height
  const scale = Math.min(1, shortSide / Math.min(width, height), longestSide / Math.max(width, height))
  const [across, down] = isOnItsSide(edit) ? [height, width] : [width, height]
  const whole = (side: number) => Math.max(1, Math.round(side * scale))
  return { width: whole(across), height: whole(down) }
}

export const isOnItsSide = ({ quarterTurns = 0 }: Pick<PhotoEdit, 'quarterTurns'>) => quarterTurns % 2 !== 0
