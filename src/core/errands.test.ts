import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { collectReports } from './auth/testing'
import { Errands } from './errands'
import { ApiException } from './network/api_exception'

beforeEach(() => {
  vi.useFakeTimers()
  collectReports()
})
afterEach(() => void vi.useRealTimers())

/** Each answer to an attempt, in their order; "+b" and "hurry" come after the first one. */
test.each<[string, answers: (number | 'lost' | 'ok')[], then: string, attempts: string]>([
  ['what fails is told again until it was heard', ['lost', 503, 'ok'], '', 'a a a'],
  ['what was refused is not', [403], '', 'a'],
  ['the latest takes the place of one that waits, at once', ['lost', 'ok'], '+b', 'a b'],
  ['hope ends the pause', ['lost', 'ok'], 'hurry', 'a a'],
  ['nothing outlasts its session', ['lost'], 'end', 'a'],
])('%s', async (_, answers, then, attempts) => {
  const errands = new Errands()
  const made: string[] = []
  const run = (name: string) =>
    errands.run('read', async () => {
      made.push(name)
      const answer = answers.shift()!
      if (answer !== 'ok') throw new ApiException(answer === 'lost' ? {} : { statusCode: answer })
    })
  run('a')
  await vi.advanceTimersByTimeAsync(100)
  if (then === '+b') run('b')
  else if (then === 'hurry') errands.hurry()
  else if (then === 'end') errands.end()
  await vi.advanceTimersByTimeAsync(then === '+b' || then === 'hurry' ? 100 : 300_000)
  expect(made.join(' ')).toBe(attempts)
})
