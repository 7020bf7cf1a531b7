import type { VideoSample } from 'mediabunny'
import { type PhotoEdit, type Size, wholePhoto } from '../photos/photo_edit'

/** Where the values of a line come from: a mixture of two, as steps through the source. */
interface Line {
  readonly first: Int32Array
  readonly second: Int32Array
  /** The share of the second pixel in the mixture, in 256ths. */
  readonly part: Int32Array
}

/** How a picture as it was stored becomes one that was cut out, mirrored, turned and made smaller. */
export interface Course {
  readonly columns: Line
  readonly rows: Line
}

type Place = readonly [across: number, down: number]

/** Where a place was before the picture was turned clockwise. */
const unturned = (place: Place, quarterTurns: number): Place => {
  let [across, down] = place
  for (let i = 0; i < quarterTurns; i++) [across, down] = [down, 1 - across]
  return [across, down]
}

/** How the values of a picture lie in memory. */
export interface Layout extends Size {
  /** From one value to its neighbour, and from one row to the next. */
  readonly step: number
  readonly stride: number
}

/** How the pictures of a film must be turned, and then mirrored, to be upright. */
export type Camera = Pick<VideoSample, 'rotation' | 'flip'>

/** How large the stored pictures must be at least for a film of this size. Even sides. */
export function sizeNeeded(
  stored: Size,
  { rotation }: Camera,
  size: Size,
  look: PhotoEdit = wholePhoto,
): Size {
  const [across, down] = rotation % 180 ? [look.height, look.width] : [look.width, look.height]
  const part = Math.min(1, (size.width + size.height) / (across * stored.width + down * stored.height))
  const even = (side: number) => 2 * Math.ceil((part * side) / 2)
  return { width: even(stored.width), height: even(stored.height) }
}

export function courseOf(
  { width, height, step, stride }: Layout,
  { rotation, flip }: Camera,
  size: Size,
  { quarterTurns = 0, flipHorizontal, flipVertical, ...crop }: PhotoEdit = wholePhoto,
): Course {
  const stored = (place: Place) => {
    const [x, y] = unturned(place, quarterTurns)
    const across = crop.left + crop.width * (flipHorizontal ? 1 - x : x)
    const down = crop.top + crop.height * (flipVertical ? 1 - y : y)
    const [column, row] = unturned([flip ? 1 - across : across, down], rotation / 90)
    return [column * width, row * height] as const
  }
  const [corner, right, below] = [stored([0, 0]), stored([1, 0]), stored([0, 1])]
  const line = (length: number, end: Place) =>
    end[0] === corner[0] ? lineOf(length, corner[1], end[1], stride) : lineOf(length, corner[0], end[0], step)
  return { columns: line(size.width, right), rows: line(size.height, below) }
}

function lineOf(length: number, from: number, to: number, stride: number): Line {
  const line = {
    first: new Int32Array(length),
    second: new Int32Array(length),
    part: new Int32Array(length),
  }
  const step = (to - from) / length
  // Up to two pixels are mixed of two neighbours. Of more pixels, one is taken from the middle of each half.
  const isFar = Math.abs(step) > 2
  const low = Math.floor(Math.min(from, to) + 1e-6)
  const high = Math.ceil(Math.max(from, to) - 1e-6) - 1
  const inside = (place: number) => stride * Math.min(high, Math.max(low, place))
  for (let i = 0; i < length; i++) {
    const place = from + (i + 0.5) * step - 0.5
    const first = isFar ? Math.round(place - step / 4) : Math.floor(place + 1e-6)
    line.first[i] = inside(first)
    line.second[i] = inside(isFar ? Math.round(place + step / 4) : first + 1)
    line.part[i] = isFar ? 128 : Math.round(256 * (place - first))
  }
  return line
}

export function follow({ columns, rows }: Course, source: Uint8Array, target: Uint8ClampedArray) {
  const { first, second, part } = columns
  for (let row = 0, i = 0; row < rows.first.length; row++) {
    const upper = rows.first[row]!
    const lower = rows.second[row]!
    const down = rows.part[row]!
    for (let column = 0; column < first.length; column++, i++) {
      const left = first[column]!
      const right = second[column]!
      const across = part[column]!
      const above = source[upper + left]! * (256 - across) + source[upper + right]! * across
      const below = source[lower + left]! * (256 - across) + source[lower + right]! * across
      target[i] = (above * (256 - down) + below * down + 0x8000) >> 16
    }
  }
}
