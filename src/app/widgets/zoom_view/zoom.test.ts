/*
 * Checks the region that `Zoom` reports after one gesture and `settle`, so the limits tested are
 * those that hold once the fingers have left.
 */
import { expect, test } from 'vitest'
import { Zoom } from './zoom'

const square = { width: 360, height: 360 }
const wide = { width: 540, height: 360 }
const tall = { width: 200, height: 800 }

// For `wide` the frame shows 360 / 540 = 2/3 of the width, so left starts at 1/2 - 1/3 = 1/6.
// Growing by 50 settles at 5, which leaves 2/15.
test.each<[string, { width: number; height: number }, (zoom: Zoom) => void, object]>([
  ['starts in the middle', wide, () => {}, { left: 1 / 6, top: 0, width: 2 / 3, height: 1 }],
  ['goes no further than the edge', wide, zoom => zoom.drag(5, 5), { left: 0, top: 0 }],
  ['follows the finger', wide, zoom => zoom.drag(-0.1, 0), { left: 1 / 6 + 2 / 30, top: 0 }],
  [
    'keeps in place what lies between the fingers',
    wide,
    zoom => zoom.grow(2, 0, 0.5),
    { left: 1 / 6, top: 1 / 4, width: 1 / 3, height: 1 / 2 },
  ],
  ['is never smaller than at first', wide, zoom => zoom.grow(0.1), { left: 1 / 6, width: 2 / 3, height: 1 }],
  ['grows five times at most', wide, zoom => zoom.grow(50), { width: 2 / 15, height: 1 / 5 }],
  [
    'has the picture in its middle while there is room beside it',
    tall,
    zoom => zoom.drag(0.3, 0),
    { left: -0.4 },
  ],
])('a frame %s', (_, picture, happen, region) => {
  // `fit` comes first, as every gesture reckons with the sizes it sets.
  const zoom = new Zoom(5)
  zoom.fit(square, picture)
  happen(zoom)
  zoom.settle()
  const closeTo = Object.entries(region).map(([side, value]) => [side, expect.closeTo(value, 9)])
  expect(zoom.region).toMatchObject(Object.fromEntries(closeTo))
})
