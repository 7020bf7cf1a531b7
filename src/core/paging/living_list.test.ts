/*
 * Runs PagedController under a fake clock against a simulated service whose rows keep changing,
 * and checks that the loaded rows agree with the service and how many requests that takes.
 * `listOf` loads a list up to a given length and then sets the request counter back to zero. From
 * there the tests change the service's rows, announce it with `mayHaveChanged`, say with `look`
 * which rows are in view, and let time pass. Requests need fake time to be answered, so a load is
 * started without awaiting it and the clock is moved on afterwards.
 */
import fc from 'fast-check'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { wait } from '@/platform/time/timers'
import { PagedController } from './paged_controller'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

const pass = (milliseconds: number) => vi.advanceTimersByTimeAsync(milliseconds)

/** A list of the service that never stands still. Its rows fall from high numbers to low ones. */
class LivingList {
  requests = 0
  rows: number[]

  constructor(length: number) {
    // Three rows are 3000, 2000 and 1000: the gaps leave room for rows that are inserted between
    // them later.
    this.rows = Array.from({ length }, (_, i) => (length - i) * 1000)
  }

  readonly keyOf = String

  /**
   * A field with an arrow, not a method: it survives the spread into another source further down,
   * and still reads and counts on this very list.
   */
  fetchPage = async (cursor = 'Infinity') => {
    this.requests++
    // The rows are read halfway through the 60 ms. A change in the first half is in the answer,
    // one in the second half makes the answer old before it arrives.
    await wait(30)
    // The cursor is a value, not an index, so it still leads to its place when the row it names
    // has gone.
    const rest = this.rows.filter(row => row < Number(cursor))
    const items = rest.slice(0, 20)
    await wait(30)
    return rest.length > 20 ? { items, nextCursor: String(items.at(-1)) } : { items }
  }

  insert(row: number) {
    if (!this.rows.includes(row)) this.rows = [...this.rows, row].sort((a, b) => b - a)
  }
}

/**
 * `loaded` must not exceed `length`, or the loop below would not end.
 */
async function listOf(length: number, loaded: number) {
  const service = new LivingList(length)
  const list = new PagedController(service)
  await pass(100)
  const rows = () => list.state.value!.items
  while (rows().length < loaded) {
    void list.loadMore()
    await pass(100)
  }
  service.requests = 0
  return { service, list, rows }
}

type Step = { what: string; at: number; count: number }

/**
 * `at` is a row's value for 'new rows', an index for 'rows go' and 'look', and milliseconds for
 * 'wait'.
 */
const step: fc.Arbitrary<Step> = fc.oneof(
  fc.record({ what: fc.constant('new rows'), at: fc.nat(130_000), count: fc.nat(50) }),
  fc.record({ what: fc.constant('rows go'), at: fc.nat(130), count: fc.nat(30) }),
  fc.record({ what: fc.constant('look'), at: fc.nat(130), count: fc.integer({ min: 1, max: 15 }) }),
  fc.record({ what: fc.constant('more'), at: fc.constant(0), count: fc.constant(0) }),
  fc.record({ what: fc.constant('wait'), at: fc.nat(2_000), count: fc.constant(0) }),
)

/** Found by random steps: a row that came too early was dropped there later, and then missing at its own place. */
const cameTooEarly: [Step[]][] = [61, 74].map(next => [
  [
    { what: 'rows go', at: 59, count: 20 },
    { what: 'look', at: 36, count: 5 },
    { what: 'wait', at: 1130, count: 0 },
    { what: 'look', at: next, count: 8 },
    { what: 'new rows', at: 40_997, count: 25 },
  ],
])

test('whatever happens, what the member reaches is true: nothing is lost or doubled', async () => {
  await fc.assert(
    fc.asyncProperty(fc.array(step, { maxLength: 25 }), async steps => {
      const { service, list, rows } = await listOf(120, 100)
      const doubt = () => list.upkeep.mayHaveChanged()
      for (const { what, at, count } of steps) {
        if (what === 'new rows') for (let i = 0; i < count; i++) service.insert(at + i)
        if (what === 'rows go') service.rows = service.rows.filter((_, i) => i < at || i >= at + count)
        if (what === 'look') list.look({ first: at, end: at + count })
        if (what === 'more') void list.loadMore()
        // Time runs only in 'wait'. The other steps pile up in one instant, and so also hit
        // requests that are under way.
        if (what === 'wait') await pass(at)
        else doubt()
        expect(new Set(rows()).size).toBe(rows().length)
      }
      await pass(3_000)
      // The length is read anew each round, as looking can change it. An empty list is still
      // looked at once.
      for (let first = 0; first === 0 || first < rows().length; first += 10) {
        const seen = () => rows().slice(first, first + 10)
        list.look({ first, end: first + 10 })
        await pass(5_000)
        expect(seen()).toEqual(service.rows.slice(first, first + seen().length))
      }
      if (list.state.value!.nextCursor === undefined) expect(rows()).toEqual(service.rows)
    }),
    { numRuns: 300, examples: cameTooEarly },
  )
})

test.each([5, 30, 130])(
  'who reads a kept page keeps the row under their eyes, though %i newer ones come',
  async news => {
    const service = new LivingList(60)
    const kept = { items: service.rows.slice(0, 20), nextCursor: String(service.rows[19]) }
    for (let i = 1; i <= news; i++) service.insert(60_000 + i)
    // The kept page was cut before the news came: it starts at 60000, while the service now starts
    // above that.
    const list = new PagedController({ ...service, keptFirstPage: async () => kept })
    const rows = () => list.state.value!.items
    await pass(10)
    const read = rows()[7]!
    list.look({ first: 7, end: 9 })
    await pass(100)
    const place = () => rows().indexOf(read)
    for (let second = 0; second < 10; second++) {
      list.upkeep.mayHaveChanged()
      // The view moves along with the row, as it does for somebody who goes on reading it.
      list.look({ first: place(), end: place() + 2 })
      await pass(1_000)
      expect(place()).toBeGreaterThan(0)
    }
    for (let first = 0; first < 40; first += 10) {
      list.look({ first, end: first + 10 })
      await pass(3_000)
    }
    expect(rows().slice(0, 40)).toEqual(service.rows.slice(0, 40))
  },
)

test('a long list under a stream of events costs no more than a short one, and loads on', async () => {
  const minute = async (length: number, first: number) => {
    // The short list has only 20 rows, so it can't be asked for 880.
    const { service, list, rows } = await listOf(length, Math.min(length, 880))
    list.look({ first, end: first + 12 })
    await pass(5_000)
    service.requests = 0
    for (let i = 0; i < 600; i++) {
      service.insert(length * 1000 + i)
      list.upkeep.mayHaveChanged()
      await pass(100)
    }
    const { requests } = service
    void list.loadMore()
    await pass(100)
    return { requests, length: rows().length }
  }
  const short = await minute(20, 0)
  const long = await minute(1000, 840)
  // Without this, a list that ignored the events altogether would pass the comparison below.
  expect(short.requests).toBeGreaterThan(10)
  expect(long.requests).toBeLessThanOrEqual(short.requests)
  expect(long.length).toBeGreaterThan(890)
})

test('one event costs a list of 840 rows a few requests, and the rest when it is reached', async () => {
  const { service, list } = await listOf(1000, 840)
  list.look({ first: 825, end: 838 })
  list.upkeep.mayHaveChanged()
  await pass(60_000)
  expect(service.requests).toBeLessThanOrEqual(3)
  service.requests = 0
  // No new event is needed: rows 405 to 417 lie in one page of 20, from 400 to 419, still in doubt
  // since the first event.
  list.look({ first: 405, end: 418 })
  await pass(60_000)
  expect(service.requests).toBe(1)
})
