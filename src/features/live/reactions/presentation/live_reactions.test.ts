/*
 * Checks `LiveReactions` on fake clocks, which stand still until a test calls `pass`. Each test
 * builds a `phone`, which taps, hears windows of counts, and writes down what is sent and shown as
 * strings that begin with the milliseconds since the phone began. So the expected lists check
 * order and timing together. The last test joins three phones through a small service of its own
 * and gives each message a random delay.
 */
import fc from 'fast-check'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { after } from '@/platform/time/timers'
import type { LiveReaction } from '../domain/reaction'
import { LiveReactions } from './live_reactions'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

const pass = (milliseconds: number) => vi.advanceTimersByTimeAsync(milliseconds)

/** What a phone sends and shows, each with its moment. */
function phone(serve = (_: number) => {}) {
  const begun = performance.now()
  const since = (moment = performance.now()) => Math.round(moment - begun)
  const sent: string[] = []
  const shown: string[] = []
  const reactions = new LiveReactions((reaction, count) => {
    sent.push(`${since()} ${reaction} ${count}`)
    serve(count)
  })
  reactions.bursts.listen(({ reaction, isOwn, startsAt }) => {
    shown.push(`${since(startsAt)} ${isOwn ? 'own ' : ''}${reaction}`)
  })
  reactions.restarts.listen(() => void shown.push('restart'))
  const tap = (reaction: LiveReaction, times: number) => {
    for (let i = 0; i < times; i++) reactions.tap(reaction)
  }
  // A batch heard before is ignored, so each window gets a new id unless a test gives one itself.
  let last = 0
  /** A window that ends now, by the clock of the service. */
  const hear = (
    counts: Partial<Record<LiveReaction, number>>,
    { id = `${++last}`, endedAt = Date.now() } = {},
  ) =>
    reactions.hear({
      batchId: id,
      startedAt: new Date(endedAt - 900),
      endedAt: new Date(endedAt),
      counts: new Map(Object.entries(counts) as [LiveReaction, number][]),
    })
  const others = () => shown.filter(each => !each.includes('own') && each !== 'restart')
  return { reactions, sent, shown, others, tap, hear }
}

// The first tap starts the pause, so all leave at 100: of 29 + 1 fires one message takes 20, and
// the other 10 follow at 200.
test('taps show at once, and leave together', async () => {
  const { sent, shown, tap } = phone()
  tap('fire', 29)
  await pass(30)
  tap('heart', 1)
  tap('fire', 1)
  expect(shown).toHaveLength(31)
  await pass(1_000)
  expect(sent).toEqual(['100 fire 20', '100 heart 1', '200 fire 10'])
})

// After 2,000 ms the ten sent taps still count as echoes, which leaves 15 - 10 = 5. After 5,000
// they are forgotten, and 15 is cut to the 12 shown of a kind.
test.each<[string, number, number]>([
  ['of which ten are the own', 2_000, 5],
  ['long after the own', 5_000, 12],
])('of fifteen taps, %s, so many of others are seen', async (_, later, seen) => {
  const { tap, hear, others } = phone()
  tap('fire', 10)
  await pass(100 + later)
  hear({ fire: 15 })
  expect(others()).toHaveLength(seen)
})

// Three reactions share a window of 900 ms, so they are 300 apart, from 500 on. The second window
// has the id of the first and adds nothing.
test('what others tapped goes up by turns, over as much time as they took', async () => {
  const { hear, others } = phone()
  hear({ heart: 2, fire: 1 }, { id: 'a' })
  hear({ heart: 2 }, { id: 'a' })
  expect(others()).toEqual(['500 heart', '800 fire', '1100 heart'])
})

// The first window fixes the shift, by which the second belongs at 1500. Heard at 1,400 it is
// still shown, at 1,700 no longer; then the third, heard at 2,700, starts at 2,700 + 500 = 3200.
test.each<[string, number, string[]]>([
  ['as late as the first keep their distance', 0, ['500 heart', '1500 heart', '2500 heart']],
  ['a little late lose nothing', 400, ['500 heart', '1500 heart', '2500 heart']],
  ['too late are left out, until the time has begun anew', 700, ['500 heart', '3200 heart']],
  ['much too early begin the time anew', -2_000, ['500 heart', 'restart', '1500 heart', '2500 heart']],
])('windows that come %s', async (_, late, seen) => {
  const { hear, shown } = phone()
  hear({ heart: 1 })
  await pass(1_000 + Math.max(0, late))
  for (let i = 0; i < 2; i++) {
    hear({ heart: 1 }, { endedAt: Date.now() - late })
    await pass(1_000)
  }
  expect(shown).toEqual(seen)
})

// The first of the nine belongs at 1500, long past, so it shows nothing and the second begins the
// time anew at 10,500. Each later one would start at 11,500, more than a second ahead, and causes
// a restart; the five fires after the last restart remain.
test('what a lost line brings all at once is not seen all at once', async () => {
  const { hear, shown } = phone()
  hear({ heart: 1 })
  const begun = Date.now()
  await pass(10_000)
  for (let i = 1; i < 10; i++) hear({ fire: 5 }, { endedAt: begun + i * 1_000 })
  expect(shown.slice(shown.lastIndexOf('restart')).filter(each => each.includes('fire'))).toHaveLength(5)
})

// The own heart left 2,900 ms before, recently enough for an echo: had the new line not cleared
// it, the last heart heard would be taken for the own one.
test('a new line begins the time anew, and knows nothing of the taps on the one before', async () => {
  const { reactions, tap, hear, shown } = phone()
  hear({ heart: 1 })
  tap('heart', 1)
  await pass(3_000)
  reactions.lineIsNew()
  hear({ heart: 1 })
  expect(shown).toEqual(['500 heart', '0 own heart', 'restart', '3500 heart'])
})

test('whatever all tap, each sees all others once, and themselves at once', async () => {
  // Waits of 100 ms or more keep each window of 900 ms below the twelve of a kind that are shown,
  // so none is lost to that limit.
  const taps = fc.array(fc.record({ who: fc.nat(2), wait: fc.integer({ min: 100, max: 500 }) }), {
    maxLength: 40,
  })
  // How long each message takes to each phone, in milliseconds.
  const ways = fc.infiniteStream(fc.nat(300))
  const room = fc.asyncProperty(taps, ways, async (all, way) => {
    let heart = 0
    let words = 0
    const tellAll = () => {
      const window = { id: `${++words}`, endedAt: Date.now() }
      const counted = { heart }
      heart = 0
      for (const each of phones) after(way.next().value, () => each.hear(counted, window))
    }
    const serve = (count: number) => {
      // No tap counted means that no window is open, so the first one opens it.
      if (heart === 0) after(900, tellAll)
      heart += count
    }
    const phones = [phone(serve), phone(serve), phone(serve)]
    for (const { who, wait } of all) {
      await pass(wait)
      phones[who]!.tap('heart', 1)
    }
    await pass(5_000)
    for (const [i, { shown, others }] of phones.entries()) {
      const own = all.filter(({ who }) => who === i).length
      expect(shown.filter(each => each.includes('own'))).toHaveLength(own)
      expect(others()).toHaveLength(all.length - own)
    }
  })
  await fc.assert(room, { numRuns: 60 })
})
