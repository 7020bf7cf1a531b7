/*
 * Compares filters and sliders by what they do to a few sample colours, not by the numbers in
 * their matrices. It checks that no two looks come out nearly the same, and that a combined matrix
 * gives the same colour as its steps painted one after the other.
 */
import { expect, test } from 'vitest'
import type { ColourMatrix, Rgb } from './colour_matrix'
import { filterMatrix, filterNames } from './filters'
import { coloursOf } from './look'
import { sliderNames } from './tuning'

/**
 * The samples are opaque, so the fourth number of a row is added whole. The rows for red, green
 * and blue begin at 0, 5 and 10.
 */
const painted = (matrix: ColourMatrix, [r, g, b]: Rgb) =>
  [0, 5, 10].map(
    row =>
      matrix[row]! * r + matrix[row + 1]! * g + matrix[row + 2]! * b + matrix[row + 3]! + matrix[row + 4]!,
  )

/** Skin, food, snow, a night, and grey. */
const samples: readonly Rgb[] = [
  [0.85, 0.62, 0.5],
  [0.8, 0.35, 0.1],
  [0.92, 0.94, 0.98],
  [0.08, 0.07, 0.2],
  [0.5, 0.5, 0.5],
]
const seen = (matrix: ColourMatrix) =>
  samples.flatMap(sample => painted(matrix, sample)).map(part => Math.min(1, Math.max(0, part)))

const looks = [
  ...filterNames.map(name => [name, filterMatrix(name)] as const),
  ...sliderNames.flatMap(name =>
    [-1, 1].map(
      value => [`${name} ${value}`, coloursOf({ filter: undefined, tuning: { [name]: value } })!] as const,
    ),
  ),
  ['nothing', [1, 0, 0, 0, 0, 0, 1, 0, 0, 0, 0, 0, 1, 0, 0, 0, 0, 0, 1, 0]] as const,
]

test('no two filters or ends of a slider look alike', () => {
  expect(filterNames).toHaveLength(42)
  const alike = looks.flatMap(([name, matrix], i) =>
    looks.slice(i + 1).flatMap(([other, against]) => {
      const there = seen(against)
      const most = Math.max(...seen(matrix).map((part, at) => Math.abs(part - there[at]!)))
      // Two looks pass if one channel of one sample differs by at least 0.05.
      return most < 0.05 ? [`${name} and ${other}: ${most.toFixed(3)}`] : []
    }),
  )
  expect(alike).toEqual([])
})

test('a colour passes the filter first, and then the sliders in their order', () => {
  const tuning = { tint: -0.4, brightness: 0.5 }
  const colours = coloursOf({ filter: 'Juno', tuning })!
  const steps = [
    filterMatrix('Juno'),
    ...[{ brightness: 0.5 }, { tint: -0.4 }].map(each => coloursOf({ filter: undefined, tuning: each })!),
  ]
  for (const sample of samples) {
    // Nothing is clamped between the steps, because a single combined matrix can't do that either.
    const expected = steps.reduce((colour, step) => painted(step, colour as unknown as Rgb), [...sample])
    for (const [i, part] of painted(colours, sample).entries()) expect(part).toBeCloseTo(expected[i]!, 9)
  }
})
