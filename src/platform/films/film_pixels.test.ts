/*
 * Checks how courseOf and follow mix neighbouring values when a single row is made shorter, with
 * and without a crop.
 */
import { expect, test } from 'vitest'
import { courseOf, follow } from './film_pixels'

/** Makes a row of grey pixels shorter. Each number says how light one is. */
function shrink(greys: number[], width: number, crop = { left: 0, width: 1 }) {
  const layout = { width: greys.length, height: 1, step: 1, stride: greys.length }
  const target = new Uint8ClampedArray(width)
  const upright = { rotation: 0, flip: false } as const
  follow(
    courseOf(layout, upright, { width, height: 1 }, { top: 0, height: 1, ...crop }),
    Uint8Array.from(greys),
    target,
  )
  return [...target]
}

// In the case of a half, each new pixel lies midway between two old ones: 0 and 100 give 50, while
// 200 and 255 give 227.5, which is rounded up to 228.
test.each([
  ['the same size changes nothing', [0, 255, 7, 90], 4, undefined, [0, 255, 7, 90]],
  ['two thirds', [0, 100, 200, 200, 100, 0], 4, undefined, [25, 175, 175, 25]],
  ['half', [0, 100, 200, 255], 2, undefined, [50, 228]],
  ['a third', [30, 30, 30, 90, 90, 90], 2, undefined, [30, 90]],
  [
    'nothing from beside the crop',
    [255, 255, 10, 10, 10, 10, 255, 255],
    3,
    { left: 0.25, width: 0.5 },
    [10, 10, 10],
  ],
] as const)('a picture is made smaller evenly: %s', (_, greys, width, crop, smaller) =>
  expect(shrink([...greys], width, crop)).toEqual(smaller),
)
