/*
 * Pins down the limits of `swipeDirection`: 72 pixels, or 16 for a flick the same way, and 1.5
 * times as far sideways as down.
 */
import { expect, test } from 'vitest'
import { swipeDirection } from './swipe'

test.each([
  [71, 0, 0, undefined],
  [72, 0, 0, 'right'],
  [-72, 0, 0, 'left'],
  [16, 0, 600, 'right'],
  [16, 0, -600, undefined],
  [15, 0, 2000, undefined],
  [100, 70, 0, undefined],
  [105, 70, 0, 'right'],
])('%i to the side, %i down, let go at %i a second: %s', (dx, dy, speed, direction) => {
  expect(swipeDirection(dx, dy, speed)).toBe(direction)
})
