/*
 * Checks that a piece chosen on the screen survives the way into the photo's own coordinates and
 * back, whatever turns and mirrorings lie between. Fixed cases pin down the directions, and random
 * ones look for rounding errors and pieces that leave the photo. The last table tests the
 * platform's own check of an edit, on which the random cases rely.
 */
import fc from 'fast-check'
import { expect, test } from 'vitest'
import { checkPhotoEdit } from '@/platform/photos/photo_edit'
import { type Frame, mirror, reshape, seenPiece, turnLeft, wholeFrame, withSeenPiece } from './frame'

/**
 * Width and height differ, so that a quarter turn which forgets to swap them is noticed.
 */
const corner = { left: 0, top: 0, width: 0.5, height: 0.25 }
/**
 * The piece is chosen first and the picture turned afterwards, so the same part of the photo is
 * followed to its new place.
 */
const seen = (...changes: readonly ((frame: Frame) => Frame)[]) =>
  seenPiece(changes.reduce((frame, change) => change(frame), withSeenPiece(wholeFrame, corner)))

test.each<[string, readonly ((frame: Frame) => Frame)[], object]>([
  ['turned left, the corner is below', [turnLeft], { left: 0, top: 0.5, width: 0.25, height: 0.5 }],
  ['mirrored, it is at the right', [mirror], { left: 0.5, top: 0, width: 0.5, height: 0.25 }],
  ['mirrored on its side, it is still below', [turnLeft, mirror], { left: 0.75, top: 0.5, width: 0.25 }],
  ['after four turns, everything is as before', [turnLeft, turnLeft, turnLeft, turnLeft], corner],
])('%s', (_, changes, place) => expect(seen(...changes)).toMatchObject(place))

test('whatever was chosen on the screen is the piece that is shown, and lies in the photo', () => {
  const part = fc.double({ min: 0.01, max: 1, noNaN: true })
  const forms = fc.double({ min: 0.1, max: 10, noNaN: true })
  const changes = fc.array(fc.constantFrom(turnLeft, mirror), { maxLength: 6 })
  // `checkPhotoEdit` needs no `expect` here: if it throws, the property has failed.
  fc.assert(
    fc.property(part, part, part, part, changes, forms, (width, height, x, y, moves, form) => {
      const turned = moves.reduce((frame, move) => move(frame), wholeFrame)
      // Scaling by the room that is left keeps the piece inside: with a width of 0.25, even an `x`
      // of 1 gives 0.75, which ends exactly at the edge.
      const piece = { left: x * (1 - width), top: y * (1 - height), width, height }
      const frame = withSeenPiece(turned, piece)
      checkPhotoEdit(frame)
      const back = seenPiece(frame)
      for (const side of ['left', 'top', 'width', 'height'] as const)
        expect(back[side]).toBeCloseTo(piece[side], 9)

      const shaped = reshape(piece, form, { width: 400, height: 300 })
      checkPhotoEdit(withSeenPiece(turned, shaped))
      // Fractions become pixels before the form is compared. For a square from the whole 400 × 300
      // picture, `reshape` gives a width of 0.75 and a height of 1: 300 pixels each way. Dividing
      // by the form makes the tolerance relative.
      expect((shaped.width * 400) / (shaped.height * 300) / form).toBeCloseTo(1, 9)
    }),
  )
})

// Without a complaint the edit must pass. An overshoot of 0.0000000000001 counts as rounding, one
// of 0.01 does not.
test.each<[object, string | undefined]>([
  [{ left: 0.5, width: 0.5 }, undefined],
  [{ left: 0.5, width: 0.5000000000001 }, undefined],
  [{ left: 0.5, width: 0.51 }, 'Invalid source-relative photo crop'],
  [{ left: 1 }, 'Invalid source-relative photo crop'],
  [{ width: Number.NaN }, 'Invalid source-relative photo crop'],
  [{ colorMatrix: Array(19).fill(0) }, 'Invalid photo color matrix'],
  [{ colorMatrix: Array(20).fill(Number.POSITIVE_INFINITY) }, 'Invalid photo color matrix'],
])('the darkroom is asked for %o: %s', (change, complaint) => {
  const check = () => checkPhotoEdit({ left: 0, top: 0, width: 0.5, height: 1, ...change })
  if (complaint) expect(check).toThrow(complaint)
  else check()
})
