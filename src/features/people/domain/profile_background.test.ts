import { expect, test } from 'vitest'
import { Json } from '@/core/json'
import { readProfileBackground } from './profile_background'

test.each([
  [{}, 'standard'],
  [{ profileBackground: null, profileLiveBackground: null }, 'standard'],
  [{ profileBackground: 'GOLD_ONYX' }, 'goldOnyx'],
  [{ profileBackground: 'GOLD_ONYX', profileLiveBackground: 'AURORA' }, 'aurora'],
  // A live background in the field of the still ones counts for nothing, and the other way round.
  [{ profileBackground: 'AURORA' }, undefined],
  [{ profileLiveBackground: 'GOLD_ONYX' }, undefined],
])('%j reads as %s', (record, background) => {
  const read = () => readProfileBackground(Json.of(record))
  if (background) expect(read()).toBe(background)
  else expect(read).toThrow('ackground')
})
