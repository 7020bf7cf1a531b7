/*
 * Checks how counted reactions are read: unknown names are dropped, while a bad count or an empty
 * window throws.
 */
import { expect, test } from 'vitest'
import { Json } from '@/core/json'
import { readCountedReactions } from './reaction'

const time = '2027-01-01T10:00:00Z'
const window = { streamId: 's', batchId: 'b', windowStartedAt: time, windowEndedAt: '2027-01-01T10:00:01Z' }

// CONFETTI has a bad count too, yet passes: its name is unknown, so the count is never read. HEART
// is known, so the same value throws.
test.each<[string, object, object | string]>([
  [
    'what newer apps know is left out',
    { ROMA_FLAG: 2, CONFETTI: 'many', HEART: 1 },
    { romaFlag: 2, heart: 1 },
  ],
  ['a count that is none', { HEART: 'many' }, 'counts.HEART: expected integer'],
])('%s', (_, counts, read) => {
  const act = () => readCountedReactions(Json.of({ ...window, counts }))
  if (typeof read === 'string') expect(act).toThrow(read)
  else expect(Object.fromEntries(act().counts)).toEqual(read)
})

test('a window without a length is none', () => {
  // Start and end are equal, which the reader refuses just like an end before the start.
  const empty = { ...window, windowEndedAt: time, counts: {} }
  expect(() => readCountedReactions(Json.of(empty))).toThrow('Invalid live reaction window')
})
