/*
 * Checks with random words that placing keeps them on the plane and that carrying them gives
 * values the reader accepts, then that the reader refuses bad values one by one. The generators
 * take their limits from `canvasRanges`, so they follow when the ranges change.
 */
import fc from 'fast-check'
import { expect, test } from 'vitest'
import { Json } from '@/core/json'
import { carriedWords, placeOf } from './canvas_place'
import { type CanvasWords, canvasRanges, readLiveCanvas, writeWords } from './canvas_words'

const within = (key: keyof typeof canvasRanges) =>
  fc.double({ min: canvasRanges[key][0], max: canvasRanges[key][1], noNaN: true })

const anyWords = fc.record<CanvasWords>({
  text: fc.string(),
  color: fc.constantFrom('#FFFFFF', '#d1aa6d'),
  background: fc.boolean(),
  fontSize: within('fontSize'),
  x: within('x'),
  y: within('y'),
  width: within('width'),
  rotation: within('rotation'),
})
/**
 * From flat lines to very tall blocks: a width of 0.9 with a shape of 40 is 36 high on a plane of
 * about 1.78, so shrinking is tried as well.
 */
const anyShape = fc.double({ min: 0.05, max: 40, noNaN: true })
const canvasOf = (content: object) => ({
  ...{ streamId: 's1', revision: 1 },
  elements: [{ id: 'l1', ownerId: 'm1', revision: 1, content }],
})

test('words lie on the plane as a whole, however long and turned they are', () => {
  fc.assert(
    fc.property(anyWords, anyShape, (words, shape) => {
      const { scale, middle } = placeOf(words, shape)
      const [width, height] = [words.width * scale, words.width * shape * scale]
      expect(height).toBeLessThan(0.85 * (16 / 9) + 0.001)
      const [cos, sin] = [Math.cos(words.rotation), Math.sin(words.rotation)]
      // Two corners are enough: `side` mirrors them through the middle, which gives the other two.
      for (const [dx, dy] of [
        [width / 2, height / 2],
        [width / 2, -height / 2],
      ] as const)
        for (const side of [1, -1]) {
          const [x, y] = [middle.x + side * (dx * cos - dy * sin), middle.y + side * (dx * sin + dy * cos)]
          // The smallest distance to the four edges: it is negative when a corner lies outside,
          // and the tolerance covers rounding.
          expect(Math.min(x, y, 1 - x, 16 / 9 - y)).toBeGreaterThan(-0.001)
        }
    }),
  )
})

test('words stay under the fingers that move, turn and scale them, and remain such as the service takes', () => {
  const way = fc.double({ min: -1, max: 1, noNaN: true })
  const by = fc.record({ x: way, y: way })
  const growth = fc.double({ min: 0.1, max: 10, noNaN: true })
  // More than a full turn either way, so the sum of the angles has to be brought back to between
  // -π and π before the reader takes it.
  const turn = fc.double({ min: -7, max: 7, noNaN: true })
  fc.assert(
    fc.property(anyWords, anyShape, fc.record({ by, growth, turn }), (words, shape, carried) => {
      const now = carriedWords(words, shape, carried)
      const json = canvasOf(JSON.parse(JSON.stringify(writeWords(now))))
      expect(readLiveCanvas(Json.of(json)).elements[0]!.content).toEqual(now)
      const [before, after] = [placeOf(words, shape).middle, placeOf(now, shape)]
      // What is not free is what the turned and scaled words take up along that axis.
      const room = { x: 1 - after.free.x, y: 16 / 9 - after.free.y }
      for (const [axis, length] of [
        ['x', 1],
        ['y', 16 / 9],
      ] as const) {
        const wanted = before[axis] + carried.by[axis]
        // The middle can't come nearer to an edge than half of what the words take up: with 0.6
        // across, it stays between 0.3 and 0.7, so a wish for 0.9 ends at 0.7.
        const nearest = Math.max(room[axis] / 2, Math.min(length - room[axis] / 2, wanted))
        expect(after.middle[axis]).toBeCloseTo(nearest, 2)
      }
    }),
  )
})

test.each([
  ['width', 0.95],
  ['rotation', 4],
  ['x', null],
  ['color', '#FFF'],
  ['text', 7],
  ['kind', 'PICTURE'],
])('a canvas with a wrong %s is refused by that name', (key, value) => {
  const words = {
    text: 'Hi',
    color: '#FFFFFF',
    background: false,
    fontSize: 0.1,
    x: 0,
    y: 0,
    width: 0.5,
    rotation: 0,
  }
  // The wrong value is spread last and replaces the good one. `toThrow` looks for the key within
  // the message.
  expect(() => readLiveCanvas(Json.of(canvasOf({ ...writeWords(words), [key]: value })))).toThrow(key)
})
