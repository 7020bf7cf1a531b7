/*
 * Checks `PendingOpening` on a `KeptRecord` over in-memory secrets, with fake timers driving both
 * the clock and the delays. One test covers an address opened before anybody serves the page; the
 * other lets fast-check draw openings by three roads and random delays, and expects the latest to
 * win. Both expect an empty store, since a record left behind would open again at a later start.
 */
import fc from 'fast-check'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { after, wait } from '@/platform/time/timers'
import { KeptRecord } from '../auth/kept_record'
import { collectReports, MemorySecrets } from '../auth/testing'
import type { Json } from '../json'
import { type Opening, PendingOpening } from './pending_opening'

beforeEach(() => {
  vi.useFakeTimers()
  collectReports()
})
afterEach(() => void vi.useRealTimers())

const readOpening = (json: Json): Opening => ({ location: json.text('location') })

test('an address that opens as the app starts does not come back at its next start', async () => {
  const secrets = new MemorySecrets()
  const page = new PendingOpening(new KeptRecord(secrets, 'opening', readOpening))
  // Nobody serves yet, so `open` keeps this only in memory; `look` then finds no record and leaves
  // it waiting for `serve`.
  page.open('/posts/7')
  await page.look()
  expect(secrets.records.size).toBe(0)
  const opened = vi.fn(() => true)
  page.serve(opened)
  expect(opened).toHaveBeenCalledOnce()
})

test('of all that is opened within a moment, the latest is what shows', async () => {
  // A link starts the app anew; a tap on a notification reaches it by the service worker, one on a banner directly.
  const road = fc.constantFrom('link', 'notification', 'banner')
  await fc.assert(
    fc.asyncProperty(
      fc.uniqueArray(fc.tuple(fc.integer({ min: 1, max: 100 }), road), {
        minLength: 1,
        // Distinct times leave one latest opening, so a tie needs no rule.
        selector: ([at]) => at,
      }),
      fc.infiniteStream(fc.integer({ min: 0, max: 30 })),
      async (openings, delays) => {
        const secrets = new MemorySecrets()
        const keptBy = (isAlive: () => boolean) => {
          const slowly =
            <A extends unknown[], R>(work: (...args: A) => Promise<R>) =>
            async (...args: A) => {
              await wait(delays.next().value)
              // A discarded page may have storage work under way: it fails after its delay, before
              // it touches the secrets.
              if (!isAlive()) throw new Error('The page is gone')
              return work(...args)
            }
          const { read, write, delete: remove } = secrets
          const slow = { read: slowly(read), write: slowly(write), delete: slowly(remove) }
          return new KeptRecord(slow, 'opening', readOpening)
        }
        const worker = keptBy(() => true)

        let shown: string | undefined
        let starts = 0
        const start = () => {
          const mine = ++starts
          const isAlive = () => mine === starts
          const page = new PendingOpening(keptBy(isAlive))
          const open = ({ location }: Opening) => {
            if (isAlive()) shown = location
            return isAlive()
          }
          // The page can open something only when it is known who is signed in.
          after(delays.next().value, () => page.serve(open))
          return page
        }
        let page = start()
        for (const [at, road] of openings)
          after(at, async () => {
            // A link replaces the page, which makes `isAlive` false for the old one; the other
            // roads use whichever page is current.
            if (road === 'link') page = start()
            if (road !== 'notification') return page.open(`${at}`)
            await worker.write({ location: `${at}` })
            await page.look()
          })
        // The last opening comes at 100 ms at the latest and each delay is at most 30 ms, so a
        // minute lets the work run out.
        await vi.advanceTimersByTimeAsync(60_000)
        expect(shown).toBe(`${Math.max(...openings.map(([at]) => at))}`)
        expect(secrets.records.size).toBe(0)
      },
    ),
    { numRuns: 500 },
  )
})
