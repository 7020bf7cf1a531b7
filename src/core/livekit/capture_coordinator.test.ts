/*
 * Drives the claims to camera and microphone through written cases and then through random
 * sequences. The steps handed to the claims write to a log or throw, so the tests see what ran, in
 * which order, and who was kept out. What gets reported goes to a list that is emptied before each
 * test, and the former reporter is put back afterwards.
 */
import fc from 'fast-check'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { createScope, override } from '@/platform/container/container'
import { DrivenLifecycle, lifecycleProvider } from '@/platform/page/lifecycle'
import { type ErrorReporter, replaceReporter } from '../errors/reporter'
import { inCallProvider } from '../lifecycle/playback_focus'
import { CaptureBusy, CaptureCoordinator, captureCoordinatorProvider } from './capture_coordinator'

/**
 * Resolves a macrotask later, after the promise callbacks already queued, so a step that awaits it
 * is under way meanwhile.
 */
const flush = () => new Promise(setImmediate)
const nothing = async () => {}

const reports: string[] = []
let replaced: ErrorReporter
beforeEach(() => {
  reports.length = 0
  replaced = replaceReporter({
    reportError: (_, context) => reports.push(context),
    recordMessage() {},
    setIdentity() {},
    traceRequest: () => undefined,
  })
})
afterEach(() => void replaceReporter(replaced))

test('of the live streams one at a time sends, and none from the moment on in which a call begins', async () => {
  const coordinator = new CaptureCoordinator(() => {})
  const [host, guest] = [coordinator.registerLive(nothing), coordinator.registerLive(nothing)]
  host.activate()
  host.activate()
  expect(() => guest.activate()).toThrow(CaptureBusy)
  host.deactivate()
  guest.activate()

  const call = coordinator.reserveForCall()
  // Reserving takes nothing away by itself: streams are asked to yield in acquire, so the guest
  // stays active but can't activate again.
  expect(guest.isActive).toBe(true)
  expect(() => guest.activate()).toThrow(CaptureBusy)
  await call.release(nothing)
  guest.activate()
  await guest.retire(nothing)
  expect(() => guest.activate()).toThrow(CaptureBusy)

  let isWanted = true
  const activating = host.activateAfterRecovery(() => isWanted)
  // Still in time: isWanted is asked only after recovery was awaited, so the stream doesn't turn
  // active.
  isWanted = false
  expect(await activating).toBe(false)
  expect(host.isActive).toBe(false)
})

test('a call waits for the streams once, also for one that ends while it yields', async () => {
  const coordinator = new CaptureCoordinator(() => {})
  const log: string[] = []
  const step = (name: string) => async () => {
    log.push(`${name}…`)
    await flush()
    log.push(name)
  }
  const host = coordinator.registerLive(async () => {
    await step('host yields')()
    // Not awaited, so the yield ends while the release is still running. The call must then wait
    // on that same release; otherwise 'guest yields…' would be logged before 'host is released'.
    void host.retire(step('host is released'))
  })
  host.activate()
  coordinator.registerLive(step('guest yields'))

  const call = coordinator.reserveForCall()
  await Promise.all([call.acquire(), call.acquire()])
  const steps = ['host yields', 'host is released', 'guest yields']
  expect(log).toEqual(steps.flatMap(each => [`${each}…`, each]))
})

test('a call whose streams do not yield has failed for good, and gives back what it began', async () => {
  const coordinator = new CaptureCoordinator(() => {})
  const log: string[] = []
  const stream = coordinator.registerLive(async () => {
    await flush()
    log.push('stream does not yield')
    throw new Error('stuck')
  })
  const call = coordinator.reserveForCall()
  const acquiring = call.acquire()
  // Asked for while acquiring is under way. The release waits for that to settle and swallows its
  // failure, so the call gives back last and the stream is free to activate again.
  const releasing = call.release(async () => log.push('call gives back'))
  await expect(acquiring).rejects.toThrow('stuck')
  await expect(call.acquire()).rejects.toThrow(CaptureBusy)
  await releasing
  expect(log).toEqual(['stream does not yield', 'call gives back'])
  stream.activate()
})

test('what could not be given back keeps everybody out, until the app returns to the front', async () => {
  const lifecycle = new DrivenLifecycle()
  const scope = createScope({ overrides: [override(lifecycleProvider, () => lifecycle)] })
  const coordinator = scope.read(captureCoordinatorProvider)
  const isStuck = true
  const call = coordinator.reserveForCall()
  expect(scope.read(inCallProvider)).toBe(true)

  const closeMedia = async () => {
    if (isStuck) throw new Error('stuck')
  }
  await expect(call.release(closeMedia)).rejects.toThrow('stuck')
  await expect(coordinator.reserveForCall().acquire()).rejects.toThrow(CaptureBusy)
  const stream = coordinator.registerLive(nothing)
  await expect(stream.activateAfterRecovery(() => true)).rejects.toThrow(CaptureBusy)
  lifecycle.change({ state: 'hidden' })
  lifecycle.change({ state: 'resumed' })
  await flush()
  // Two reports come from the second call and the stream, which each retried the failed release
  // before being refused; the third comes from the retry on return to the front.
  expect(reports).toEqual([...Array(2).fill('recovering capture devices'), 'recovering call media release'])
  scope.dispose()
})

test('never do two have the devices, and after all have ended everybody may', async () => {
  // For who, 0 and 1 pick a stream, 2 and 3 the call. Repeated entries weigh the choice: settle
  // comes up three times in eight.
  const happening = fc.record({
    who: fc.nat(3),
    what: fc.constantFrom('begin', 'begin', 'settle', 'settle', 'settle', 'end', 'pause', 'stick'),
  })
  await fc.assert(
    fc.asyncProperty(fc.array(happening, { minLength: 20, maxLength: 60 }), async happenings => {
      let isInCall = false
      const coordinator = new CaptureCoordinator(now => {
        isInCall = now
      })
      /** Who has camera and microphone on. */
      const capturing = new Set<string>()
      const capture = (who: string) => {
        capturing.add(who)
        expect([...capturing]).toEqual([who])
      }
      // Makes the next turning off fail once and then resets itself, so a later retry can succeed.
      let sticks = false
      const turnOff = (who: string) => async () => {
        await flush()
        if (sticks) {
          sticks = false
          throw new Error('stuck')
        }
        capturing.delete(who)
      }

      let streamed = 0
      const openStream = () => {
        // A fresh name for each, since a retired stream may still hold the devices when its
        // successor begins.
        const who = `stream ${streamed++}`
        const yields = async () => {
          await turnOff(who)()
          stream.deactivate()
        }
        const stream = coordinator.registerLive(yields)
        return {
          begin: async () => {
            if (await stream.activateAfterRecovery(() => true)) capture(who)
          },
          pause: yields,
          end: () => stream.retire(turnOff(who)),
        }
      }
      const streams = [openStream(), openStream()]
      /** As the one call of a member: the next one begins when the last one is asked to end. */
      let call: { end(): Promise<void> } | undefined
      let calls = 0
      const makeCall = async () => {
        // Not awaited: the old reservation overlaps the new one, whose acquire has to finish the
        // old release first.
        void call?.end().catch(() => {})
        const who = `call ${calls++}`
        const reservation = coordinator.reserveForCall()
        let isOver = false
        call = {
          end: () => {
            isOver = true
            return reservation.release(turnOff(who))
          },
        }
        await reservation.acquire()
        // The call may have been ended while it waited. Its acquire may still resolve then, and it
        // must not turn anything on.
        if (!isOver) capture(who)
      }

      // Being refused or stuck is part of the game. A failed expectation in capture is neither, so
      // it is thrown on and fails the run.
      const expected = (error: unknown) => {
        if (!(error instanceof CaptureBusy || (error as Error).message === 'stuck')) throw error
      }
      const running: Promise<unknown>[] = []
      for (const { who, what } of happenings) {
        const stream = streams[who]
        if (what === 'settle') await flush()
        else if (what === 'stick') sticks = true
        else if (stream) {
          running.push(stream[what]().catch(expected))
          if (what === 'end') streams[who] = openStream()
        } else running.push(Promise.resolve(what === 'begin' ? makeCall() : call?.end()).catch(expected))
      }
      await Promise.all(running)

      sticks = false
      // Asks again for endings that stuck before; the recovery after it covers older calls and
      // streams already replaced in their slot.
      await Promise.all([call?.end(), ...streams.map(each => each.end())])
      await coordinator.recoverPendingReleases()
      expect([isInCall, ...capturing]).toEqual([false])
      coordinator.registerLive(nothing).activate()
    }),
  )
})
