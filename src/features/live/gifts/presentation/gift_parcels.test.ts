/*
 * Plays short stories of taps, restarts, account changes and network moods against a scripted
 * service, and checks how often a gift is paid and what the member is told. `play` runs the steps
 * in order on fake time, with files and secrets that outlive each restart of the phone. The
 * service counts a gift by the id in its address, so sending the same parcel again adds nothing.
 * Tables check chosen stories, and a property test checks the limits that hold for random ones.
 */
import fc from 'fast-check'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { collectReports, secretsOf } from '@/core/auth/testing'
import { feedbackProvider } from '@/core/errors/feedback'
import type { ParcelKind } from '@/core/outbox/parcel'
import { parcelKindsProvider } from '@/core/outbox/parcel_kinds'
import { sendingProvider } from '@/core/outbox/sending'
import { startPhone } from '@/core/testing'
import type { GiftDefinition } from '@/features/gifts/domain/gift'
import { override } from '@/platform/container/container'
import { filesProvider } from '@/platform/files/files'
import { memoryFiles } from '@/platform/files/memory_files'
import { fetchProvider } from '@/platform/http/fetch_transport'
import { ScriptedNetwork } from '@/platform/http/scripted_network'
import { givingProvider, liveGiftParcels } from './gift_parcels'

beforeEach(() => {
  vi.useFakeTimers()
  collectReports()
})
afterEach(() => void vi.useRealTimers())

/**
 * The async variant also lets promises settle between timers, which the outbox needs to get from
 * one step to the next.
 */
const pass = (milliseconds: number) => vi.advanceTimersByTimeAsync(milliseconds)

const answer = { streamId: 's', revision: 1, serverTime: '2027-01-01T00:00:00.000Z' }
const heart = { id: 'heart' } as GiftDefinition

/**
 * Moods stay until the next mood; taps and breaks happen once.
 */
const moods = ['heard', 'strange', 'lost', 'offline', 'busy', 'banned'] as const
const taps = ['give', 'twice'] as const
const breaks = ['restart', 'an hour'] as const
type Step = (typeof moods | typeof taps | typeof breaks)[number] | 'anna' | 'boris'

/** A member who does this, and a service that takes each request once. */
async function play(steps: readonly Step[]) {
  const files = memoryFiles()
  const secrets = await secretsOf('boris', 'anna')
  // Ids of the gifts that the service has taken, each once.
  const paid: string[] = []
  // Results in the order in which they came. A tap whose answer never settles, as after a restart,
  // leaves no entry.
  const told: boolean[] = []
  const messages: string[] = []
  const feedback = { show: async (text: string) => void messages.push(text) }
  /** How many gifts were paid after each step. */
  const history: number[] = []
  let mood: Step = 'heard'
  // The order matters: offline, busy and banned return before the id is noted, so nothing is paid.
  // Lost and strange note it first: the gift is paid, but the phone gets no answer, or one without
  // the usual fields.
  const network = new ScriptedNetwork(({ url, method }) => {
    if (method !== 'PUT') return { body: { balance: 1 } }
    if (mood === 'offline') return 'lost'
    if (mood === 'busy') return { status: 409, body: { code: 'live_gift_busy' } }
    if (mood === 'banned') return { status: 409, body: { code: 'live_banned' } }
    // The address ends in `/gifts/<id>/purchase`, so the id is the last part but one.
    const id = url.split('/').at(-2)!
    if (!paid.includes(id)) paid.push(id)
    return mood === 'lost' ? 'lost' : { body: mood === 'strange' ? {} : answer }
  })
  // Each start builds a new phone over the same files and secrets, so a stored parcel is found
  // again.
  const start = () => {
    const phone = startPhone(
      secrets,
      override(filesProvider, () => files),
      override(fetchProvider, () => network.fetch),
      override(feedbackProvider, () => feedback),
      override(parcelKindsProvider, () => async () => [liveGiftParcels as unknown as ParcelKind]),
    )
    // Keeps the sending alive for as long as the scope, as no screen is there to do so.
    phone.scope.subscribe(sendingProvider, () => {})
    return phone
  }
  let { scope, session } = start()
  await pass(1_000)
  // Reads `scope` at each tap, so after a restart it reaches the new phone. It isn't awaited,
  // because the result may need time that only `pass` lets go by.
  const give = () =>
    void scope
      .read(givingProvider.controller)
      .give('s', heart, 10)
      .then(isGiven => told.push(isGiven))
  for (const step of steps) {
    if (step === 'restart') {
      scope.dispose()
      ;({ scope, session } = start())
    } else if (step === 'anna' || step === 'boris') void session.switchAccount(step)
    else if (step === 'give') give()
    else if (step === 'twice') {
      give()
      give()
    } else if (step !== 'an hour') mood = step
    // An hour is far beyond the two minutes of `freshFor` in `liveGiftParcels`; five seconds are
    // well within them.
    await pass(step === 'an hour' ? 3_600_000 : 5_000)
    history.push(paid.length)
  }
  scope.dispose()
  return { paid: paid.length, told, messages, history }
}

// With "lost, give, give, heard", the first tap is paid without an answer and the second sends the
// same id again, so one payment answers both taps with true. After a restart and an hour the old
// parcel no longer counts as waiting, so a new tap gets a new id and two are paid.
test.each<[string, Step[], { paid: number; told: boolean[] }]>([
  ['one tap', ['give'], { paid: 1, told: [true] }],
  ['two in a hurry', ['twice'], { paid: 1, told: [true, true] }],
  ['an answer that only a newer app can read', ['strange', 'give'], { paid: 1, told: [true] }],
  ['a refused one, and another', ['busy', 'give', 'heard', 'give'], { paid: 1, told: [false, true] }],
  ['a lost answer', ['lost', 'give', 'give', 'heard', 'an hour'], { paid: 1, told: [true, true] }],
  ['… and nobody asks again', ['lost', 'give', 'restart', 'heard', 'an hour'], { paid: 1, told: [] }],
  ['… a restart between', ['lost', 'give', 'restart', 'heard', 'give'], { paid: 1, told: [true] }],
  ['… which never left', ['offline', 'give', 'restart', 'heard', 'an hour'], { paid: 0, told: [] }],
  [
    '… another account between',
    ['lost', 'give', 'restart', 'boris', 'give', 'restart', 'heard', 'anna', 'give', 'boris', 'give'],
    { paid: 2, told: [true, true] },
  ],
  ['… an hour between', ['lost', 'give', 'restart', 'heard', 'an hour', 'give'], { paid: 2, told: [true] }],
])('a gift is paid once for each time that it is given: %s', async (_, steps, outcome) => {
  expect(await play(steps)).toMatchObject(outcome)
})

// In the second story the ban comes after an attempt without an answer, so the refusal doesn't
// prove that nothing was paid.
test.each<[string, Step[]]>([
  ['no answer ever came', ['lost', 'give', 'an hour']],
  ['they were turned out before they asked again', ['lost', 'give', 'banned', 'an hour']],
])('nobody is told that a gift was not sent when it may have been paid: %s', async (_, steps) => {
  expect(await play(steps)).toMatchObject({
    paid: 1,
    messages: ["We couldn't confirm your gift. Check your balance before you send it again"],
  })
})

// Here no attempt went unanswered before the ban, so the parcel keeps the general message instead
// of the doubtful one.
test('who was turned out at once has paid nothing, and reads no more than that', async () => {
  const { paid, messages } = await play(['banned', 'give', 'an hour'])
  expect(paid).toBe(0)
  expect(messages).toEqual([expect.stringMatching(/^Not sent: 1 gift/)])
})

test('whatever happens on the way, nobody pays more often than they give, or before they do', async () => {
  // Each visit is a mood, a tap and a break, so five visits make at most 15 steps.
  const visit = fc.tuple(fc.constantFrom(...moods), fc.constantFrom(...taps), fc.constantFrom(...breaks))
  const days = fc.array(visit, { maxLength: 5 }).map(visits => visits.flat())
  await fc.assert(
    fc.asyncProperty(days, async steps => {
      const { history, told } = await play(steps)
      let given = 0
      let mayPay = false
      for (const [i, step] of steps.entries()) {
        const isTap = step === 'give' || step === 'twice'
        if (isTap) given++
        // A payment may arrive from a tap until the next restart. After that, a waiting gift must
        // not leave by itself: for "lost, give, restart, heard" the history has to stay at 1
        // through the last two steps.
        mayPay = isTap || (mayPay && step !== 'restart')
        if (!mayPay) expect(history[i]).toBe(history[i - 1] ?? 0)
        // Two taps in a hurry raise `given` by one only, as they have to end in a single payment.
        expect(history[i]).toBeLessThanOrEqual(given)
      }
      if (told.includes(true)) expect(history.at(-1)).toBeGreaterThan(0)
    }),
    { numRuns: 60 },
  )
}, 600_000)
