import type { PhotoEdit, Size } from '../photos/photo_edit'

type Three = readonly [number, number, number]
/** Three values made of three others: each row has a part of each, and what is added. */
export type Mixture = readonly (readonly [number, number, number, number])[]

const mixtureOf = (change: (values: Three) => Three): Mixture => {
  const none = change([0, 0, 0])
  const [first, second, third] = [change([1, 0, 0]), change([0, 1, 0]), change([0, 0, 1])]
  return none.map((added, i) => [first[i]! - added, second[i]! - added, third[i]! - added, added] as const)
}

/** How much red and blue count in the lightness of a colour, by the film's matrix. */
const parts: Partial<Record<string, readonly [number, number]>> = {
  bt470bg: [0.299, 0.114],
  smpte170m: [0.299, 0.114],
  'bt2020-ncl': [0.2627, 0.0593],
}

/** Films keep how light a pixel is, and by how much its blue and its red exceed that. */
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

/** From what a film keeps to red, green and blue in other colours, and back. */
export interface Change {
  readonly seen: Mixture
  readonly written: Mixture
}

export function changeIn(space: VideoColorSpaceInit, matrix: NonNullable<PhotoEdit['colorMatrix']>): Change {
  const { read } = writingOf(space)
  const seen = mixtureOf(values => {
    const [r, g, b] = read(values)
    // Pictures of films are opaque, so the part of the opacity is the same everywhere.
    const changed = (row: number) => {
      const [ofRed, ofGreen, ofBlue, ofCover, added] = matrix.slice(5 * row, 5 * row + 5) as [
        ...Three,
        number,
        number,
      ]
      return ofRed * r + ofGreen * g + ofBlue * b + 255 * (ofCover + added)
    }
    return [changed(0), changed(1), changed(2)]
  })
  return { seen, written: writtenIn(space) }
}

/** No screen shows less than nothing, nor more than all. */
const shown = (part: number) => Math.max(0, Math.min(255, part))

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

  /** Takes over a picture of red, green, blue and opacity, four pixels at a time. */
  take(pixels: ArrayLike<number>, mixture: Mixture, isBlueFirst: boolean) {
    const { light, blue, red } = this
    const { width, height } = this.size
    const ordered = isBlueFirst ? mixture.map(([r, g, b, added]) => [b, g, r, added] as const) : mixture
    const [[l1, l2, l3, l0], [b1, b2, b3, b0], [r1, r2, r3, r0]] = [ordered[0]!, ordered[1]!, ordered[2]!]
    for (let row = 0, i = 0; row < height; row += 2)
      for (let at = row * width, end = at + width; at < end; at += 2, i++) {
        let [sum1, sum2, sum3] = [0, 0, 0]
        for (let corner = 0; corner < 4; corner++) {
          const place = at + (corner >> 1) * width + (corner & 1)
          const first = pixels[4 * place]!
          const second = pixels[4 * place + 1]!
          const third = pixels[4 * place + 2]!
          light[place] = l1 * first + l2 * second + l3 * third + l0
          sum1 += first
          sum2 += second
          sum3 += third
        }
        blue[i] = (b1 * sum1 + b2 * sum2 + b3 * sum3) / 4 + b0
        red[i] = (r1 * sum1 + r2 * sum2 + r3 * sum3) / 4 + r0
      }
  }

  /** Changes the colours, four pixels at a time, each written out: as a loop it takes twice as long. */
  recolour({ seen: [ofRed, ofGreen, ofBlue], written: [toLight, toBlue, toRed] }: Change) {
    const { light, blue, red } = this
    const { width, height } = this.size
    const [[rl, rb, rr, r0], [gl, gb, gr, g0], [bl, bb, br, b0]] = [ofRed!, ofGreen!, ofBlue!]
    const [[lr, lg, lb, l0], [ur, ug, ub, u0], [vr, vg, vb, v0]] = [toLight!, toBlue!, toRed!]
    for (let row = 0, i = 0; row < height; row += 2)
      for (let at = row * width, end = at + width; at < end; at += 2, i++) {
        const u = blue[i]!
        const v = red[i]!
        const restR = rb * u + rr * v + r0
        const restG = gb * u + gr * v + g0
        const restB = bb * u + br * v + b0
        const below = at + width
        const y1 = light[at]!
        const y2 = light[at + 1]!
        const y3 = light[below]!
        const y4 = light[below + 1]!
        const r1 = shown(rl * y1 + restR)
        const r2 = shown(rl * y2 + restR)
        const r3 = shown(rl * y3 + restR)
        const r4 = shown(rl * y4 + restR)
        const g1 = shown(gl * y1 + restG)
        const g2 = shown(gl * y2 + restG)
        const g3 = shown(gl * y3 + restG)
        const g4 = shown(gl * y4 + restG)
        const b1 = shown(bl * y1 + restB)
        const b2 = shown(bl * y2 + restB)
        const b3 = shown(bl * y3 + restB)
        const b4 = shown(bl * y4 + restB)
        light[at] = lr * r1 + lg * g1 + lb * b1 + l0
        light[at + 1] = lr * r2 + lg * g2 + lb * b2 + l0
        light[below] = lr * r3 + lg * g3 + lb * b3 + l0
        light[below + 1] = lr * r4 + lg * g4 + lb * b4 + l0
        const r = (r1 + r2 + r3 + r4) / 4
        const g = (g1 + g2 + g3 + g4) / 4
        const b = (b1 + b2 + b3 + b4) / 4
        blue[i] = ur * r + ug * g + ub * b + u0
        red[i] = vr * r + vg * g + vb * b + v0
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
