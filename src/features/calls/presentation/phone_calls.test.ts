/*
 * Tests how the page and the service worker of one phone share the ringing of a call. phone()
 * builds both over one store in memory and one shade, so what one side writes is seen by the
 * other, and its pause delays their steps so that they overlap. Time is faked: whatever waits on a
 * timer goes on only when a test advances it. The tests count what rang, read what is still shown
 * and hear which actions reach the app.
 */
import fc from 'fast-check'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { Json } from '@/core/json'
import { AppLocalizations } from '@/core/l10n/localizations'
import { ServiceClock } from '@/core/network/service_clock'
import { SystemNotifications } from '@/core/push/system_notifications'
import { MemoryShade } from '@/core/push/testing'
import { LocalStore } from '@/core/storage/local_store'
import { memoryFiles } from '@/platform/files/memory_files'
import { after, wait } from '@/platform/time/timers'
import { callOverPushes, callPushes } from './call_pushes'
import { NotedPhoneCalls } from './phone_calls'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

const ringsFor = 45_000

/** The page and the service worker of one phone. Each step takes its time. */
function phone(pause = async () => {}) {
  const store = new LocalStore(memoryFiles(), 'device')
  const rings: string[] = []
  // Pausing before both showing and listing lets another step slip in between the two. Every
  // showing is noted in rings, even one that replaces a note, so repeats can be counted.
  const shade = new (class extends MemoryShade {
    override async show(note: Parameters<MemoryShade['show']>[0]) {
      await pause()
      rings.push(note.body)
      await super.show(note)
    }
    override async shown() {
      await pause()
      return super.shown()
    }
  })()
  const l10n = new AppLocalizations('en')
  const background = {
    notifications: new SystemNotifications(shade),
    store,
    l10n,
    clock: new ServiceClock(store),
  }
  // The recipient is the default user of open(), so opening as anybody else stands for another
  // account on the same phone.
  const push = { recipientId: 'me', callId: 'call' }
  const call = { callId: 'call', peerName: 'Kenji', kind: 'audio' as const, ringsFor, declineToken: 'token' }

  const open = (userId = 'me') => {
    const heard: string[] = []
    const calls = new NotedPhoneCalls({
      ...background,
      device: { permission: 'granted' },
      userId,
      localizations: async () => {
        await pause()
        return l10n
      },
      // The service worker may have to start first.
      passOn: push => void pause().then(() => callPushes.showInBackground(Json.of(push), background)),
    })
    // Listening comes before looking, so that what look() finds already has a hearer. look() is
    // not awaited: a test has to let time pass before it reads heard.
    calls.listen(({ kind }) => heard.push(kind))
    void calls.look()
    return { calls, heard }
  }
  return {
    rings,
    shade,
    open,
    call,
    // The expiry is counted from the faked clock at the moment of the push, so a later push of the
    // same call gets a full 45 seconds again.
    pushCall: () =>
      callPushes.showInBackground(
        Json.of({
          ...push,
          alertId: 'alert',
          alertExpiresAt: new Date(Date.now() + ringsFor).toISOString(),
          declineToken: 'token',
          callerName: 'Kenji',
          callKind: 'AUDIO',
        }),
        background,
      ),
    pushEnd: () => callOverPushes.showInBackground(Json.of({ ...push, status: 'ACTIVE' }), background),
    press: (button: 'answer' | 'decline') =>
      callPushes.buttons![button]!(Json.of({ ...push, declineToken: 'token' }), {
        store,
        post: pause,
      }),
  }
}

test('a call rings once, by whatever roads it comes, and never after its end', async () => {
  await fc.assert(
    fc.asyncProperty(
      fc.array(fc.tuple(fc.nat(100), fc.constantFrom('pushCall', 'ring', 'quiet', 'pushEnd', 'end')), {
        maxLength: 10,
      }),
      fc.infiniteStream(fc.nat(40)),
      async (steps, delays) => {
        // Each run has a new phone, and each pause takes the next delay of 0 to 40 ms from the
        // stream.
        const { open, call, rings, shade, pushCall, pushEnd } = phone(() => wait(delays.next().value))
        const { calls } = open()
        const run = {
          pushCall,
          pushEnd,
          ring: () => calls.ring(call),
          quiet: () => calls.quiet(call),
          end: () => calls.end('call'),
        }
        const names = steps.toSorted(([a], [b]) => a - b).map(([, name]) => name)
        for (const [at, name] of steps) after(at, () => void run[name]())
        // Steps start within 100 ms and their pauses are short, so all have settled by now, while
        // the 45 seconds of the call are not over yet.
        await vi.advanceTimersByTimeAsync(10_000)
        // Whenever the app goes to the back, a notification takes over.
        expect(rings.length).toBeLessThanOrEqual(1 + names.filter(each => each === 'quiet').length)
        const isPushed = names.includes('pushCall')
        // ring() alone shows nothing, since it hands over only a call that quiet() has taken
        // first. One push or several give exactly one ring, and no push gives none.
        if (names.every(each => each === 'ring' || each === 'pushCall')) expect(rings).toHaveLength(+isPushed)
        if (names.some(each => each === 'end' || each === 'pushEnd')) expect(shade.texts).toEqual([])
        rings.length = 0
        // A push that comes late must stay silent once the call has been pushed, taken by the app
        // or ended. Only runs of nothing but ring() are left out, as they leave no trace of the
        // call.
        if (names.some(each => each !== 'ring')) void pushCall()
        await vi.advanceTimersByTimeAsync(1_000)
        expect(rings).toEqual([])
      },
    ),
    { numRuns: 300 },
  )
})

test('the app alone rings for who is back before the service worker has heard that they had gone', async () => {
  let start: Promise<void> | undefined
  const { open, call, shade } = phone(async () => start)
  const { calls } = open()
  await calls.quiet(call)
  // The handover in the next ring() picks up this wait of 50 ms. Clearing the variable afterwards
  // does not shorten it, so at 10 ms the app takes the call back while the push is still under
  // way.
  start = wait(50)
  await calls.ring(call)
  start = undefined
  await vi.advanceTimersByTimeAsync(10)
  await calls.quiet(call)
  await vi.advanceTimersByTimeAsync(1_000)
  expect(shade.texts).toEqual([])
  await calls.ring(call)
  await vi.advanceTimersByTimeAsync(1_000)
  expect(shade.texts).toEqual(['Kenji: Incoming voice call'])
})

test('the phone rings for who leaves while the app still takes the call over', async () => {
  let isBusy = false
  const { open, call, shade } = phone(async () => void (isBusy && (await wait(50))))
  const { calls } = open()
  await vi.advanceTimersByTimeAsync(1_000)
  isBusy = true
  void calls.quiet(call)
  // At 70 ms, quiet() is past its first pause of 50 ms, the one for the texts. It marked the call
  // before that pause, so ring() finds the mark and hands the call over.
  await vi.advanceTimersByTimeAsync(70)
  await calls.ring(call)
  await vi.advanceTimersByTimeAsync(1_000)
  expect(shade.texts).toEqual(['Kenji: Incoming voice call'])
})

test('what was pressed waits for the member whose call it is, and for no other one', async () => {
  const { open, pushCall, press } = phone()
  await pushCall()
  await press('answer')
  const starts = async (userId: string) => {
    const { heard } = open(userId)
    await vi.advanceTimersByTimeAsync(10)
    return heard
  }
  // The answer is kept while anna is in front, told once to its own member, and then gone. A
  // refusal is told at each start until the call has run out, here after 90 seconds.
  expect(await starts('anna')).toEqual([])
  expect(await starts('me')).toEqual(['answer'])
  expect(await starts('me')).toEqual([])
  await press('decline')
  expect(await starts('me')).toEqual(['decline'])
  // The refusal may still be on its way.
  expect(await starts('me')).toEqual(['decline'])
  await vi.advanceTimersByTimeAsync(2 * ringsFor)
  expect(await starts('me')).toEqual([])
})

test('where notifications can, one rings on until somebody has decided, or the call is over', async () => {
  const { rings, shade, open, call, pushCall, pushEnd, press } = phone()
  shade.repeats = true
  // Counts the repeats in the 12 seconds before the stop and in the 90 seconds after it. A result
  // of 2 therefore also proves that nothing rang after the stop.
  const lasts = async (stop: () => unknown) => {
    rings.length = 0
    await vi.advanceTimersByTimeAsync(12_000)
    await stop()
    await vi.advanceTimersByTimeAsync(2 * ringsFor)
    return rings.length
  }
  const { calls } = open()
  const leaveApp = async () => {
    await calls.ring(call)
    await vi.advanceTimersByTimeAsync(0)
  }
  await pushCall()
  expect(await lasts(() => calls.quiet(call))).toBe(2)
  await leaveApp()
  expect(await lasts(() => shade.notes.clear())).toBe(2)
  // ring() used up the mark of the previous quiet(), so the app must take the call again before it
  // can leave it again.
  await calls.quiet(call)
  await leaveApp()
  expect(await lasts(() => press('decline'))).toBe(2)
  await pushCall()
  // The same call was declined just before, so a new push does not start it ringing.
  expect(await lasts(pushEnd)).toBe(0)

  const lonely = phone()
  lonely.shade.repeats = true
  await lonely.pushCall()
  // No app is open here and no end is pushed. The note is still there at 44 seconds and must be
  // gone at 54, past the 45 of the call.
  await vi.advanceTimersByTimeAsync(ringsFor - 1_000)
  expect(lonely.shade.texts).toEqual(['Kenji: Incoming voice call'])
  await vi.advanceTimersByTimeAsync(10_000)
  expect(lonely.shade.texts, 'nobody tells of its end').toEqual([])
})
