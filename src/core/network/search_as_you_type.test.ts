/*
 * Checks when a search typed letter by letter sends its requests, drops them and makes them again.
 * Time is faked, so the pauses between letters are exact and cost nothing. Each text typed is its
 * own member of a provider family, and changing the text means listening to another member and
 * leaving the last one.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { controllerFamily, createScope } from '@/platform/container/container'
import { wait } from '@/platform/time/timers'
import { ApiException } from './api_exception'
import { queryIsLongEnough, searchAsYouType } from './search_as_you_type'

beforeEach(() => {
  vi.useFakeTimers()
})
afterEach(() => {
  vi.useRealTimers()
})

// Length is counted after trimming, without a leading "@", and in characters as a reader sees
// them: the thumb with a skin tone is two code points but counts as one.
test.each([
  ['', 1, false],
  ['   ', 1, false],
  ['@a', 2, false],
  ['@an', 2, true],
  [' 👍🏽 ', 2, false],
  ['👍🏽', 1, true],
])('"%s" is long enough for %i: %s', (text, minimum, isEnough) => {
  expect(queryIsLongEnough(text, minimum)).toBe(isEnough)
})

// Each step is a text and the milliseconds it stands before the next. In these rows a text left
// after 290 ms has asked nothing, while one left after 500 ms has.
test.each<[string, [text: string, stands: number][], string[]]>([
  ['one letter asks nothing', [['a', 1000]], []],
  ['"@" is sent along', [['@an ', 1000]], ['@an']],
  [
    'only a text that stands is asked for',
    [
      ['an', 250],
      ['ann', 290],
      ['anna', 1000],
    ],
    ['anna'],
  ],
  [
    'a text that comes back is asked for once',
    [
      ['an', 280],
      ['ann', 30],
      ['an', 1000],
    ],
    ['an'],
  ],
  [
    'a text that changes later takes its request back',
    [
      ['an', 500],
      ['ann', 1000],
    ],
    ['an', 'an given up', 'ann'],
  ],
])('%s', async (_, typed, asked) => {
  const requests: string[] = []
  const resultsOf = controllerFamily('search', (ref, text: string) =>
    searchAsYouType(ref, text, 2, async (query, signal) => {
      requests.push(query)
      signal.addEventListener('abort', () => requests.push(`${query} given up`))
      // The answer stays out, so a request is still open when its text is left and the abort can
      // be seen.
      return new Promise<string[]>(() => {})
    }),
  )
  const scope = createScope()
  let leave = () => {}
  for (const [text, stands] of typed) {
    // The new text is listened to before the old one is left. The last text is not left, so no
    // "given up" follows it.
    const next = scope.listen(resultsOf(text), () => {})
    leave()
    leave = next
    await vi.advanceTimersByTimeAsync(stands)
  }
  expect(requests).toEqual(asked)
})

test('a search that failed is made again by itself, and one that was answered is not', async () => {
  // One failure, then one answer. A 503 is not final by `isFinal`, so asking again makes sense.
  const answers = [new ApiException({ statusCode: 503 }), ['anna']]
  const resultsOf = controllerFamily('search', (ref, text: string) =>
    searchAsYouType(ref, text, 2, async () => {
      const answer = answers.shift()
      await wait(1_000)
      if (Array.isArray(answer)) return answer
      // Once the answers run out, `shift` gives undefined and a surplus request fails with "asked
      // again", which the comparisons below would show.
      throw answer ?? new Error('asked again')
    }),
  )
  const scope = createScope()
  scope.subscribe(resultsOf('an'), () => {})
  await vi.advanceTimersByTimeAsync(2_000)
  expect(scope.read(resultsOf('an')).error).toBeDefined()
  await vi.advanceTimersByTimeAsync(60_000)
  expect(scope.read(resultsOf('an'))).toEqual({ value: ['anna'], busy: false })

  answers.push(['annika'])
  scope.subscribe(resultsOf('ann'), () => {})
  // Long enough for the request to leave, too short for its answer, which takes another second.
  await vi.advanceTimersByTimeAsync(500)
  // The line was away for a moment, and the answer is on its way already.
  scope.read(resultsOf('ann').controller).upkeep.mayHaveChanged()
  await vi.advanceTimersByTimeAsync(60_000)
  expect(scope.read(resultsOf('ann'))).toEqual({ value: ['annika'], busy: false })
})
