/**
 * Four rows, for the new red, green, blue and opacity. Each has five numbers: how much it takes of the old red, green,
 * blue and opacity, and what is added. Colours go from 0 to 1.
 */
export type ColourMatrix = readonly number[]

export type Rgb = readonly [number, number, number]

/** Several changes of colour, one after the other, as one. */
export const inTurn = (matrices: readonly ColourMatrix[]): ColourMatrix =>
  matrices.reduce((first, next) =>
    first.map((_, at) => {
      const [row, column] = [Math.floor(at / 5) * 5, at % 5]
      const sum = [0, 1, 2, 3].reduce((all, i) => all + next[row + i]! * first[i * 5 + column]!, 0)
      return column === 4 ? sum + next[at]! : sum
    }),
  )

/** Each colour by itself: times `gain`, and more by `lift`. */
export const scale = ([r, g, b]: Rgb, [r1, g1, b1]: Rgb = [0, 0, 0]): ColourMatrix => [
  ...[r, 0, 0, 0, r1],
  ...[0, g, 0, 0, g1],
  ...[0, 0, b, 0, b1],
  ...[0, 0, 0, 1, 0],
]

const all = (value: number): Rgb => [value, value, value]

/** Away from the middle, or towards it. */
export const contrast = (gain: number) => scale(all(gain), all((1 - gain) / 2))

/** Away from white, which stays: less than 1 makes shadows pale. */
export const depth = (gain: number) => scale(all(gain), all(1 - gain))

export const brightness = (lift: number) => scale(all(1), all(lift))

export const exposure = (gain: number) => scale(all(gain))

/** How bright each colour seems to the eye. */
const [red, green, blue]: Rgb = [0.2126, 0.7152, 0.0722]

/** 0 is grey, 1 as it is. */
export function saturation(much: number): ColourMatrix {
  const [r, g, b] = [red, green, blue].map(part => part * (1 - much)) as [number, number, number]
  return [...[r + much, g, b, 0, 0], ...[r, g + much, b, 0, 0], ...[r, g, b + much, 0, 0], ...[0, 0, 0, 1, 0]]
}

/** Around the circle of colours; greys stay, and nothing becomes lighter. */
export function hue(degrees: number): ColourMatrix {
  const angle = (degrees * Math.PI) / 180
  const turn = Math.sin(angle)
  const [r, g, b] = [red, green, blue].map(part => part * (1 - Math.cos(angle))) as [number, number, number]
  const own = Math.cos(angle)
  return [
    ...[r + own - red * turn, g - green * turn, b + (1 - blue) * turn, 0, 0],
    ...[r + 0.143 * turn, g + own + 0.14 * turn, b - 0.283 * turn, 0, 0],
    ...[r - (1 - red) * turn, g + green * turn, b + own + blue * turn, 0, 0],
    ...[0, 0, 0, 1, 0],
  ]
}

/** What black and white become, with everything else in between. */
export const between = (black: Rgb, white: Rgb) =>
  scale([white[0] - black[0], white[1] - black[1], white[2] - black[2]], black)
