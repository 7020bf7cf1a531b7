// Runs before each file of logic tests, and says which courses its random ones play.
import fc from 'fast-check'
import { vi } from 'vitest'
import { repeat, rounds } from './courses'

fc.configureGlobal(repeat ? { ...repeat, endOnFailure: true } : rounds ? {} : { seed: 1 })

// Each test says itself how many courses are enough.
if (rounds)
  vi.doMock('fast-check', () => {
    const assert = (property: fc.IRawProperty<void>, { numRuns = 100, ...rest }: fc.Parameters = {}) =>
      fc.assert(property, { ...rest, numRuns: numRuns * rounds! })
    return { ...fc, assert, default: { ...fc, assert } }
  })
