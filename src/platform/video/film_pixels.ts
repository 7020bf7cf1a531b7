import type { VideoSample } from 'mediabunny'
import { type PhotoEdit, type Size, wholePhoto } from '../photos/photo_edit'

/** Where the pixels of a line come from: a mixture of two, as steps through the source. */
interface Line {
  readonly first: Int32Array
  readonly second: Int32Array
  /** How much of the second, of 256. */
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

export function courseOf(
  { codedWidth: width, codedHeight: height, rotation, flip }: VideoSample,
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
    end[0] === corner[0] ? lineOf(length, corner[1], end[1], width) : lineOf(length, corner[0], end[0], 1)
  return { columns: line(size.width, right), rows: line(size.height, below) }
}

function lineOf(length: number, from: number, to: number, stride: number): Line {
  const line = {
    first: new Int32Array(length),
    second: new Int32Array(length),
    part: new Int32Array(length),
  }
  const step = (to - from) / length
  // Two neighbours stand for two pixels. Of more, two from the middle of each half.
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

/** Of two pixels. Red and blue are mixed in one go: above each there is room for its fraction. */
function mix(first: number, second: number, part: number) {
  const rest = 256 - part
  const redAndBlue = Math.imul(first & 0xff00ff, rest) + Math.imul(second & 0xff00ff, part) + 0x800080
  const green = Math.imul(first & 0xff00, rest) + Math.imul(second & 0xff00, part) + 0x8000
  return ((redAndBlue >>> 8) & 0xff00ff) | ((green >>> 8) & 0xff00)
}

export function follow({ columns, rows }: Course, source: Uint32Array, target: Uint32Array) {
  const { first, second, part } = columns
  for (let row = 0, i = 0; row < rows.first.length; row++) {
    const upper = rows.first[row]!
    const lower = rows.second[row]!
    const down = rows.part[row]!
    for (let column = 0; column < first.length; column++, i++) {
      const left = first[column]!
      const right = second[column]!
      const across = part[column]!
      const above = mix(source[upper + left]!, source[upper + right]!, across)
      const below = mix(source[lower + left]!, source[lower + right]!, across)
      target[i] = mix(above, below, down) | 0xff000000
    }
  }
}

/** What lies over a picture covers it as far as it is not see-through. */
export function layOver(picture: Uint8ClampedArray, layers: Uint8ClampedArray) {
  for (let i = 0; i < layers.length; i += 4) {
    const part = layers[i + 3]! / 255
    if (part === 0) continue
    for (let colour = i; colour < i + 3; colour++)
      picture[colour] = picture[colour]! + (layers[colour]! - picture[colour]!) * part
  }
}
