import { isOnItsSide, type PhotoEdit, type Size, wholePhoto } from '../photos/photo_edit'

const shortSide = 720
/** Of the small pictures that stand for moments of a film. */
const stillSide = 160

/**
 * The size of the finished film: never larger than before, and even, as codecs want it. Undefined for no picture.
 * `times`: as many times as large, for a phone that cannot write this size.
 */
export function filmSize(film: Size, edit: PhotoEdit = wholePhoto, times = 1): Size | undefined {
  const [width, height] = [edit.width * film.width, edit.height * film.height]
  const short = Math.min(width, height)
  if (!(short >= 2 && width + height < Infinity)) return undefined
  const scale = times * Math.min(1, shortSide / short)
  // A crop is a fraction: what was a whole number of pixels may miss it by a rounding.
  const even = (side: number) => 2 * Math.max(1, Math.floor((side * scale) / 2 + 1e-6))
  const size = { width: even(width), height: even(height) }
  return isOnItsSide(edit) ? { width: size.height, height: size.width } : size
}

/** The size of a small picture of a film. */
export function stillSize({ width, height }: Size): Size {
  const scale = Math.min(1, stillSide / Math.min(width, height))
  return { width: Math.ceil(width * scale), height: Math.ceil(height * scale) }
}
