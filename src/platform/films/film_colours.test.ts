/*
 * Checks film colour arithmetic on one block of four pixels. Recolouring a picture in film form
 * must match recolouring the photo first and converting it afterwards. Layers must blend by their
 * opacity.
 */
import { expect, test } from 'vitest'
import { colour } from '../photos/colour'
import { changeIn, layersOf, writtenIn } from './film_colours'

const size = { width: 2, height: 2 }
/**
 * Four equal pixels, so averaging blue and red over the block loses nothing.
 */
const plain = (shade: readonly number[]) => Uint8ClampedArray.from([...shade, ...shade, ...shade, ...shade])
const shades = [
  [255, 0, 0, 255],
  [20, 200, 90, 255],
  [130, 128, 126, 255],
  [255, 255, 255, 255],
]
const spaces: Record<string, VideoColorSpaceInit> = {
  'as most films': { matrix: 'bt709', fullRange: false },
  'as old ones': { matrix: 'smpte170m', fullRange: true },
}
/**
 * The fifth number of a row counts in units of 255: 0.1 adds 25.5 to blue.
 */
const changes = {
  exchanged: [...[0, 0, 1, 0, 0], ...[0, 1, 0, 0, 0], ...[1, 0, 0, 0, 0], ...[0, 0, 0, 1, 0]],
  brighter: [...[1.7, 0, 0, 0, 0], ...[0, 1.7, 0, 0, 0], ...[0, 0, 1.7, 0, 0], ...[0, 0, 0, 1, 0]],
  darker: [...[0.5, 0, 0, 0, 0], ...[0, 0.5, 0, 0, 0], ...[0, 0, 0.5, 0, 0.1], ...[0, 0, 0, 1, 0]],
}

test.each(Object.keys(spaces))('a film takes the same colours as a photo, kept %s', name => {
  const space = spaces[name]!
  for (const matrix of Object.values(changes))
    for (const shade of shades) {
      const { picture } = layersOf(plain(shade), size, writtenIn(space))
      // This starts from values already rounded to bytes, and the change can magnify that error,
      // hence the tolerance below.
      picture.recolour(changeIn(space, matrix))
      const photo = plain(shade)
      colour(photo, matrix)
      const expected = layersOf(photo, size, writtenIn(space)).picture
      for (const [i, value] of picture.values.entries())
        expect(Math.abs(value - expected.values[i]!)).toBeLessThanOrEqual(2)
    }
})

test('what lies over a film covers it as far as it is not see-through', () => {
  const written = writtenIn({ matrix: 'bt709', fullRange: true })
  const { picture } = layersOf(plain([100, 100, 100, 255]), size, written)
  const over = [
    [200, 200, 200, 255],
    [200, 200, 200, 51],
    [0, 0, 0, 0],
    [0, 0, 0, 255],
  ]
  picture.layOver(layersOf(Uint8ClampedArray.from(over.flat()), size, written))
  // Opacity 51 is a fifth: 200 / 5 + 100 * 4 / 5 = 120. Greys leave blue and red at 128.
  expect([...picture.values]).toEqual([200, 120, 100, 0, 128, 128])
})
