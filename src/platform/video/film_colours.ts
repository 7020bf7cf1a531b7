import type { PhotoEdit, Size } from '../photos/photo_edit'

type Three = readonly [number, number, number]
/** Three values made of three others: each row has a part of each, and what is added. */
export type Mixture = readonly (readonly [number, number, number, number])[]

const mixtureOf = (change: (values: Three) => Three): Mixture => {
  const none = change([0, 0, 0])
  const [first, second, third] = [change([1, 0, 0]), change([0, 1, 0]), change([0, 0, 1])]
  return none.map((added, i) => [first[i]! - added, second[i]! - added, third[i]! - added, added] as const)
}

/** The parts of red and blue in how light something is. */
const parts: Partial<Record<string, readonly [number, number]>> = {
  bt470bg: [0.299, 0.114],
  smpte170m: [0.299, 0.114],
  'bt2020-ncl': [0.2627, 0.0593],
}

/** Films keep how light a pixel is, and how much more blue and red it is than that. */
function writingOf({ matrix, fullRange }: VideoColorSpaceInit) {
  const [red, blue] = parts[matrix ?? ''] ?? [0.2126, 0.0722]
  const [dark, light, colour] = fullRange ? [0, 1, 1] : [16, 219 / 255, 224 / 255]
  const [ofBlue, ofRed] = [colour / (2 - 2 * blue), colour / (2 - 2 * red)]
  return {
    write([r, g, b]: Three): Three {
      const y = red * r + (1 - red - blue) * g + blue * b
      return [dark + light * y, 128 + ofBlue * (b - y), 128 + ofRed * (r - y)]
    },
    read([y, u, v]: Three): Three {
      const grey = (y - dark) / light
      const [r, b] = [grey + (v - 128) / ofRed, grey + (u - 128) / ofBlue]
      return [r, (grey - red * r - blue * b) / (1 - red - blue), b]
    },
  }
}

export const writtenIn = (space: VideoColorSpaceInit) => mixtureOf(writingOf(space).write)

/** A change of red, green and blue, as a change of what the film keeps. */
export function changeIn(space: VideoColorSpaceInit, matrix: NonNullable<PhotoEdit['colorMatrix']>) {
  const { write, read } = writingOf(space)
  return mixtureOf(values => {
    const [r, g, b] = read(values)
    // Nothing of the picture is see-through, so the part of the cover is the same everywhere.
    const changed = (row: number) => {
      const [ofRed, ofGreen, ofBlue, ofCover, added] = matrix.slice(5 * row, 5 * row + 5) as [
        ...Three,
        number,
        number,
      ]
      return ofRed * r + ofGreen * g + ofBlue * b + 255 * (ofCover + added)
    }
    return write([changed(0), changed(1), changed(2)])
  })
}

/** A picture as most films keep it: each pixel's light, and for each four pixels one blue and one red. Even sides. */
export class FilmPicture {
  readonly values: Uint8ClampedArray<ArrayBuffer>
  readonly light: Uint8ClampedArray
  readonly blue: Uint8ClampedArray
  readonly red: Uint8ClampedArray

  constructor(readonly size: Size) {
    const count = size.width * size.height
    this.values = new Uint8ClampedArray(1.5 * count)
    this.light = this.values.subarray(0, count)
    this.blue = this.values.subarray(count, 1.25 * count)
    this.red = this.values.subarray(1.25 * count)
  }

  recolour([ofLight, ofBlue, ofRed]: Mixture) {
    const { light, blue, red } = this
    const { width, height } = this.size
    const [ll, lb, lr, l1] = ofLight!
    const [bl, bb, br, b1] = ofBlue!
    const [rl, rb, rr, r1] = ofRed!
    for (let row = 0, i = 0; row < height; row += 2)
      for (let at = row * width, end = at + width; at < end; at += 2, i++) {
        const [b, r] = [blue[i]!, red[i]!]
        const below = at + width
        const [first, second, third, fourth] = [light[at]!, light[at + 1]!, light[below]!, light[below + 1]!]
        const mean = (first + second + third + fourth) / 4
        const rest = lb * b + lr * r + l1
        light[at] = ll * first + rest
        light[at + 1] = ll * second + rest
        light[below] = ll * third + rest
        light[below + 1] = ll * fourth + rest
        blue[i] = bl * mean + bb * b + br * r + b1
        red[i] = rl * mean + rb * b + rr * r + r1
      }
  }

  layOver({ picture, rest }: Layers) {
    const { values } = this
    for (let i = 0; i < values.length; i++)
      if (rest[i] !== 255) values[i] = picture.values[i]! + (values[i]! * rest[i]!) / 255
  }
}

/** What lies over pictures, and how much of them it leaves, of 255. */
export interface Layers {
  readonly picture: FilmPicture
  readonly rest: Uint8ClampedArray
}

export function layersOf(pixels: Uint8ClampedArray, size: Size, [ofLight, ofBlue, ofRed]: Mixture): Layers {
  const picture = new FilmPicture(size)
  const rest = new FilmPicture(size)
  const { width, height } = size
  const mix = ([r, g, b, added]: Mixture[number], at: number) =>
    r * pixels[at]! + g * pixels[at + 1]! + b * pixels[at + 2]! + added
  for (let row = 0, i = 0; row < height; row += 2)
    for (let column = 0; column < width; column += 2, i++) {
      let [blue, red, cover] = [0, 0, 0]
      for (let corner = 0; corner < 4; corner++) {
        const pixel = (row + (corner >> 1)) * width + column + (corner & 1)
        const part = pixels[4 * pixel + 3]! / 255
        picture.light[pixel] = part * mix(ofLight!, 4 * pixel)
        rest.light[pixel] = 255 * (1 - part)
        blue += part * mix(ofBlue!, 4 * pixel)
        red += part * mix(ofRed!, 4 * pixel)
        cover += part
      }
      picture.blue[i] = blue / 4
      picture.red[i] = red / 4
      rest.blue[i] = rest.red[i] = 255 * (1 - cover / 4)
    }
  return { picture, rest: rest.values }
}
