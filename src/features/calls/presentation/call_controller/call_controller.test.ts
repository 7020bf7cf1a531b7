/*
 * Plays calls against a `Stage` under a fake clock, and checks both what the member sees and what
 * is left behind. The words in `steps` are the vocabulary of two tests. The first takes written
 * scripts, which `play` turns into one line of shown states and call statuses to compare with the
 * expected one. The second draws steps, delays and failures at random, and checks rules that must
 * hold at each moment in place of an exact result.
 */
import fc from 'fast-check'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { collectReports } from '@/core/auth/testing'
import { CaptureBusy } from '@/core/livekit/capture_coordinator'
import { ApiException } from '@/core/network/api_exception'
import type { PhoneCallAction } from '../../domain/phone_calls'
import { mira, Stage } from './testing'

// The controller starts a wait in its constructor, so the fake clock has to be there before a
// stage is built.
beforeEach(() => {
  vi.useFakeTimers()
  collectReports()
})
afterEach(() => void vi.useRealTimers())

/**
 * The keys are the words of the scripts. None may contain a comma with a space, which separates
 * steps, or read as a number, which is a pause. Promises are dropped, not awaited, so that a
 * script can go on while a call is still being set up.
 */
const steps = {
  call: ({ controller }: Stage) => void controller.startCall(mira, 'audio'),
  'call by video': ({ controller }: Stage) => void controller.startCall(mira, 'video'),
  accept: ({ controller }: Stage) => void controller.accept(),
  decline: ({ controller }: Stage) => controller.decline(),
  'hang up': ({ controller }: Stage) => controller.hangUp(),
  // Each press turns the microphone over, and without media it does nothing. In "call, 25, mic"
  // the press comes 27 ms after the call, early enough that "calling" is first shown as muted.
  mic: ({ controller }: Stage) => void controller.toggleMicrophone(),
  camera: ({ controller }: Stage) => void controller.toggleCamera(),
  'come back': ({ controller }: Stage) => void controller.catchUp(),
  'close the page': ({ controller }: Stage) => controller.leave(),
  'press Accept outside': ({ controller, calls }: Stage) =>
    press(controller, calls.all.at(-1)?.info.id, 'answer'),
  'press Decline outside': ({ controller, calls }: Stage) =>
    press(controller, calls.all.at(-1)?.info.id, 'decline'),
  'tap the notification': ({ controller, calls }: Stage) =>
    press(controller, calls.all.at(-1)?.info.id, 'look'),
  'they call': ({ calls }: Stage) => calls.others.call(),
  'they call by video': ({ calls }: Stage) => calls.others.call('video'),
  'they accept': ({ calls, media }: Stage) => {
    // Two separate reports: the service says that the call is accepted, the media that the other
    // one is in the room. With the first alone a call stays at "connecting". There may be no media
    // yet, hence the optional call.
    calls.others.accept()
    media.at(-1)?.tell('peerBack')
  },
  'they decline': ({ calls }: Stage) => calls.others.decline(),
  'they hang up': ({ calls }: Stage) => calls.others.hangUp(),
  'another device accepts': ({ calls }: Stage) => calls.others.takeOver(),
  'the line breaks': ({ media }: Stage) => media.at(-1)?.tell('reconnecting'),
  'the line is back': ({ media }: Stage) => media.at(-1)?.tell('reconnected'),
  'the line is gone': ({ media }: Stage) => media.at(-1)?.tell('lost'),
  'they go away': ({ media }: Stage) => media.at(-1)?.tell('peerAway'),
  'they come back': ({ media }: Stage) => media.at(-1)?.tell('peerBack'),
}

/**
 * Goes through `act`, as a press on a notification does, and not through `accept` or `decline`.
 * Random scripts may press before there has been a call; then nothing happens.
 */
function press(controller: Stage['controller'], callId: string | undefined, kind: PhoneCallAction['kind']) {
  if (callId !== undefined) void controller.act({ callId, kind })
}

/** Steps, and pauses in milliseconds. Gives what was shown, in order, and how the service sees each call. */
async function play(stage: Stage, script: string) {
  // Starts with the state before the script, so that only changes are added; the result leaves
  // this first entry out. A script that changes nothing gives an empty first part, as in " |
  // cancelled".
  const seen = [stage.shown]
  const pass = async (milliseconds: number) => {
    // The clock moves by 10 ms at most, with a look after each move: 45 ms are four moves of 10
    // and one of 5. A state that comes and goes within one move is not recorded.
    for (let left = milliseconds; left > 0; left -= 10) {
      await vi.advanceTimersByTimeAsync(Math.min(left, 10))
      if (stage.shown !== seen.at(-1)) seen.push(stage.shown)
    }
  }
  for (const step of script.split(', ')) {
    // A word gives NaN, which is falsy, and is looked up as a step. So does "0", so a pause must
    // be above zero. A misspelt step throws and fails the test.
    const pause = Number(step)
    if (pause) await pass(pause)
    else steps[step as keyof typeof steps](stage)
    // Lets the step take effect before the next one, and adds 1 ms after pauses, too: in "call,
    // 45, they accept" the other one accepts 47 ms after the call.
    await pass(1)
  }
  // The end of a call stays for 2 seconds, an error for 4. This outlasts both, so that scripts
  // need no pause of their own to get back to "idle".
  await pass(5_000)
  // For example "incoming, idle | declined": the states shown, then the status of each call as the
  // service has it, in the order of `calls.all`.
  return [seen.slice(1).join(', '), ...stage.calls.all.map(({ info }) => info.status)].join(' | ')
}

/**
 * The keys are the names under which the stage asks for a delay or a problem, such as "create" or
 * "devices".
 */
interface Needs {
  /** In milliseconds. */
  slow?: Record<string, number>
  /**
   * Every time the part is used. A part that is in `failsOnce` as well comes back to this error
   * after its first one.
   */
  fails?: Record<string, Error>
  /** Only the first time. */
  failsOnce?: Record<string, Error>
}

const stageOf = ({ slow = {}, fails = {}, failsOnce = {} }: Needs = {}) =>
  new Stage({
    // Nothing is instant unless a case says so: 10 ms leave room for states such as "dialing" to
    // be seen, and for steps to fall in between.
    delay: what => slow[what] ?? 10,
    problem(what) {
      // Taken out as it is read, so the second question about the same part finds nothing here.
      // With "accept" the first attempt fails and the next one succeeds. The object is used up by
      // this: each stage needs its own.
      const once = failsOnce[what]
      delete failsOnce[what]
      return once ?? fails[what]
    },
  })

const busyDevices = new CaptureBusy()
/**
 * The kind of error decides what becomes of an accepted call. When `accept` fails with this one,
 * the call rings again; when the devices fail with `CaptureBusy`, it is declined.
 */
const noLine = new ApiException({})

// Name, script, expected line, needs. Pauses are often chosen to fall just beside a limit. In "it
// rings ten seconds later" the first "accept" comes about 9.5 seconds after the refusal, when
// nothing rings yet, and does nothing; the second comes about 10.5 seconds after it and finds the
// call ringing.
test.each<[string, string, string, Needs?]>([
  // The member calls.
  ['they answer', 'call, 500, they accept, 500, hang up', 'dialing, calling, connected, ended, idle | ended'],
  [
    'they answer faster than we join',
    'call, 45, they accept, 500, hang up',
    'dialing, connected, ended, idle | ended',
  ],
  ['they decline', 'call, 500, they decline', 'dialing, calling, declined, idle | declined'],
  [
    'they hang up',
    'call, 500, they accept, 500, they hang up',
    'dialing, calling, connected, ended, idle | ended',
  ],
  ['cancelled', 'call, 20, hang up', 'dialing, cancelled, idle | cancelled'],
  ['nobody answers', 'call, 70000', 'dialing, calling, noAnswer, idle | missed'],
  [
    'nobody answers, and the line is gone',
    'call, 70000',
    'dialing, calling, noAnswer, idle | missed',
    { fails: { accepted: noLine, ended: noLine, get: noLine, heartbeat: noLine } },
  ],
  [
    'the browser refuses the microphone',
    'call',
    'dialing, CaptureBusy, idle',
    { fails: { devices: busyDevices } },
  ],
  [
    'both call at once',
    'they call, call, 500, accept, 500, hang up',
    'dialing, already_in_call, incoming, answering, connected, ended, idle | ended',
    { slow: { incoming: 35 } },
  ],
  [
    'no way into the room',
    'call',
    'dialing, couldNotConnect, idle | cancelled',
    { fails: { connect: new Error() } },
  ],

  // Somebody calls the member.
  ['accepted', 'they call, 500, accept, 500, hang up', 'incoming, answering, connected, ended, idle | ended'],
  [
    'accepted with a camera',
    'they call by video, 500, accept, 500, hang up',
    'incoming, answering, connected seen, ended, idle | ended',
  ],
  ['declined', 'they call, 500, decline', 'incoming, idle | declined'],
  ['missed', 'they call, 70000', 'incoming, missed, idle | missed'],
  [
    'missed without a line',
    'they call, 70000',
    'incoming, missed, idle | missed',
    { fails: { get: noLine } },
  ],
  ['given up', 'they call, 500, they hang up', 'incoming, missed, idle | cancelled'],
  [
    'called again after a refusal, it rings ten seconds later',
    'they call, 500, decline, 500, they call, 9000, accept, 1000, accept, 500, hang up',
    'incoming, idle, incoming, answering, connected, ended, idle | declined | ended',
  ],
  [
    'called again after a refusal, and the notification is tapped',
    'they call, 500, decline, 500, they call, 500, tap the notification, 500, decline',
    'incoming, idle, incoming, idle | declined | declined',
  ],
  [
    'called again after a refusal, but not for long',
    'they call, 500, decline, 500, they call, 9000, they hang up, 5000',
    'incoming, idle | declined | cancelled',
  ],
  [
    'called by voice, and at once by video',
    'they call, 1000, they hang up, 500, they call by video, 500, accept, 500, hang up',
    'incoming, missed, incoming, answering, connected seen, ended, idle | cancelled | ended',
  ],
  [
    'called and called, and never long enough to refuse it',
    'they call, 500, they hang up, 100, they call, 500, they hang up, 100, they call, 500, they hang up, 20000',
    'incoming, missed, incoming, missed, idle | cancelled | cancelled | cancelled',
  ],
  ['accepted on another device', 'they call, 500, another device accepts', 'incoming, idle | active'],
  [
    'given up while it connects',
    'they call, 500, accept, 15, hang up',
    'incoming, answering, ended, idle | declined',
  ],
  [
    'accepted by a notification',
    'they call, press Accept outside, 500, hang up',
    'answering, connected, ended, idle | ended',
  ],
  [
    'accepted by a notification, and given up before the app knows who calls',
    'they call, press Accept outside, 5, hang up',
    'answering, ended, idle | declined',
  ],
  ['declined by a notification', 'they call, 500, press Decline outside', 'incoming, idle | declined'],
  [
    'accepted, but the browser refuses the microphone',
    'they call, 500, accept',
    'incoming, answering, CaptureBusy, idle | declined',
    { fails: { devices: busyDevices } },
  ],

  [
    'accepted before the other one is in the room',
    'they call, 500, accept, 5000, they come back, 500, hang up',
    'incoming, answering, connecting, connected, ended, idle | ended',
    { fails: { peer: noLine } },
  ],
  [
    'accepted, and they never come',
    'they call, 500, accept, 5000, they hang up',
    'incoming, answering, connecting, ended, idle | ended',
    { fails: { peer: noLine } },
  ],

  // While they talk.
  [
    'the line comes and goes, and the other one, too',
    'they call, 500, accept, 500, the line breaks, 500, they go away, 500, the line is back, 500, they come back, 500, hang up',
    'incoming, answering, connected, reconnecting, connected, ended, idle | ended',
  ],
  [
    'the line is gone for good',
    'they call, 500, accept, 500, the line is gone',
    'incoming, answering, connected, connectionLost, idle | ended',
  ],
  [
    'their end closes the room before we hear of it',
    'they call, 500, accept, 500, they hang up, the line is gone',
    'incoming, answering, connected, ended, idle | ended',
    { slow: { ended: 500 } },
  ],
  [
    'they leave the room before we hear that they have hung up',
    'they call, 500, accept, 500, they go away, 1500, they hang up',
    'incoming, answering, connected, ended, idle | ended',
  ],
  [
    'the line of the other one is gone for good',
    'they call, 500, accept, 500, they go away, 5000, they hang up',
    'incoming, answering, connected, reconnecting, connectionLost, idle | ended',
  ],
  [
    'it goes on elsewhere',
    'they call, 500, accept, 500, another device accepts, 20000',
    'incoming, answering, connected, call_elsewhere, idle | active',
  ],
  [
    'the page closes',
    'they call, 500, accept, 500, close the page',
    'incoming, answering, connected, ended, idle | ended',
  ],
  [
    'muted',
    'they call, 500, accept, 500, mic, 500, mic, 500, hang up',
    'incoming, answering, connected, connected muted, connected, ended, idle | ended',
  ],
  [
    'muted before they answer',
    'call, 25, mic, 500, they accept, 500, hang up',
    'dialing, calling muted, connected muted, ended, idle | ended',
  ],
  [
    'no event came',
    'call, 500, they accept, 20000, they hang up, 20000',
    'dialing, calling, connected, ended, idle | ended',
    { fails: { accepted: noLine, ended: noLine } },
  ],

  // What is easy to get wrong.
  [
    'the line breaks while the camera turns off',
    'they call by video, 500, accept, 500, camera, 10, the line breaks, 500, the line is back, 500, hang up',
    'incoming, answering, connected seen, reconnecting seen, reconnecting, connected, ended, idle | ended',
    { slow: { camera: 100 } },
  ],
  [
    'a declined call does not ring again',
    'they call, 500, decline, 10, come back, 500',
    'incoming, idle | declined',
    { slow: { decline: 300 } },
  ],
  [
    'the next call waits for the end of one that was never answered',
    'call, 50, hang up, 2100, call, 9000, hang up',
    'dialing, cancelled, idle, dialing, calling, ended, idle | cancelled | cancelled',
    { slow: { create: 1_500, hangUp: 1_000 } },
  ],
  [
    'double taps',
    'call, call, 500, hang up, hang up, 3000, they call, 500, accept, accept, 500, hang up, hang up',
    'dialing, calling, ended, idle, incoming, answering, connected, ended, idle | cancelled | ended',
  ],
  [
    'accepted in a tunnel, it rings again',
    'they call, 500, accept, 3000, accept, 500, hang up',
    'incoming, answering, ApiException, incoming, answering, connected, ended, idle | ended',
    { failsOnce: { accept: noLine } },
  ],
  [
    'it is over, and the first question about it fails',
    'they call, 500, they hang up, come back, 3000',
    'incoming, missed, idle | cancelled',
    { failsOnce: { ended: noLine, get: noLine } },
  ],
  [
    'one call has two reports',
    'they call, come back, 500, come back, 500, decline',
    'incoming, idle | declined',
  ],
  [
    'hung up in a tunnel, and called again',
    'call, 500, they accept, 500, hang up, 3000, call, 500, hang up',
    'dialing, calling, connected, ended, idle, dialing, calling, ended, idle | ended | cancelled',
    { failsOnce: { hangUp: noLine } },
  ],
  [
    'hung up in a tunnel',
    'call, 500, they accept, 500, hang up, 3000, come back',
    'dialing, calling, connected, ended, idle | ended',
    { failsOnce: { hangUp: noLine } },
  ],
  [
    'cancelled while it waits for that',
    'call, 50, hang up, 2100, call, 100, hang up, 9000',
    'dialing, cancelled, idle, dialing, cancelled, idle | cancelled',
    { slow: { create: 1_500, hangUp: 1_000 } },
  ],
  [
    'given up while the browser still asks',
    'they call, 500, accept, 100, hang up, 1000',
    'incoming, answering, ended, idle | declined',
    { slow: { devices: 300 } },
  ],
  [
    'it is over before the list of ringing calls arrives',
    'they call, come back, 250, they hang up, 500',
    ' | cancelled',
    { fails: { incoming: noLine }, slow: { ringing: 200 } },
  ],
  [
    'another call meanwhile',
    'call, 500, they accept, they call, 500, hang up',
    'dialing, calling, connected, ended, idle | ended',
  ],
])('%s: %s', async (_, script, shown, needs) => {
  const stage = stageOf(needs)
  expect(await play(stage, script)).toBe(shown)
  // The same for every row, whatever it shows: a script may end in "idle" and still fail here,
  // because a call is still joined or media is still held. Comparing with an empty list prints
  // what was left.
  expect(stage.calls.faults).toEqual([])
  expect(stage.calls.joined).toEqual([])
  expect(stage.media.filter(each => each.isHolding)).toEqual([])
  expect(stage.isInCall).toBe(false)
})

// A run has up to 40 steps, and up to two parts that fail throughout. `look` checks the rules as
// time passes; the checks after the script are about what remains.
test('whatever happens and however late: buttons tell what is sent, no call rings twice, and nothing is left', async () => {
  // On average five draws in six are at most 60 ms, so steps often land while requests are under
  // way. The others may reach 4 seconds, enough for an ended call to leave the screen. Pauses and
  // delays both use it.
  const moment = fc.oneof(
    { weight: 5, arbitrary: fc.integer({ min: 0, max: 60 }) },
    { weight: 1, arbitrary: fc.integer({ min: 0, max: 4_000 }) },
  )
  // Taken from the table, so a step that is added there is played here, too.
  const anything = fc.constantFrom(...(Object.keys(steps) as (keyof typeof steps)[]))
  // What may fail. The requests that end a call, "hangUp" and "decline", are not in the list: here
  // they can be late, but they do not fail.
  const parts = fc.constantFrom(
    'devices',
    'create',
    'accept',
    'connect',
    'ready',
    'heartbeat',
    'get',
    'incoming',
    'accepted',
    'ended',
    'microphone',
  )
  // Without the await the test would end before its runs, and a failure would not count against
  // it.
  await fc.assert(
    fc.asyncProperty(
      fc.array(fc.tuple(moment, anything), { maxLength: 40 }),
      fc.infiniteStream(moment),
      fc.uniqueArray(parts, { maxLength: 2 }),
      async (script, delays, broken) => {
        const stage = new Stage({
          // Each request takes the next value, whatever it is for, so a later one may well be
          // answered before an earlier one.
          delay: () => delays.next().value,
          problem: what => (broken.includes(what as never) ? noLine : undefined),
        })
        // Ids of calls in the order in which they were seen ringing.
        const hasRung: string[] = []
        const look = () => {
          const { state } = stage.controller
          const held = stage.media.filter(each => each.isHolding)
          if (state.phase === 'active') {
            // An active call must hold media: with an empty list the destructuring throws, which
            // fails the run. The buttons are compared with the media itself, so they can't claim
            // "muted" while the microphone is on.
            const [{ micOn, cameraOn }] = held as [(typeof held)[0]]
            expect(state).toMatchObject({ micOn, cameraOn })
          }
          // Devices are let go before the end of a call is shown, not after, and are not taken
          // while a call only rings.
          if (['idle', 'finished', 'incoming'].includes(state.phase)) expect(held).toEqual([])
          // Holds across calls, too: a new one may not take devices while the one before still has
          // them.
          expect(held.length).toBeLessThan(2)
          // Compared with the last id only, so a call that rings through many looks is entered
          // once. That also allows a call to ring again directly after an accept that failed.
          if (state.phase === 'incoming' && state.call.id !== hasRung.at(-1)) hasRung.push(state.call.id)
        }
        for (const [pause, step] of script) {
          for (let left = pause; left > 0; left -= 5) {
            await vi.advanceTimersByTimeAsync(Math.min(left, 5))
            look()
          }
          steps[step](stage)
          // Moves no time, but lets promises and timers that are already due run, so that `look`
          // sees what the step has caused.
          await vi.advanceTimersByTimeAsync(0)
          look()
        }
        // Ends whatever the script has left: a call that rings is declined, and in "idle" there is
        // no call to end.
        stage.controller.hangUp()
        // Longer than a call rings unanswered, which is over within 70 seconds in the cases above,
        // and than the pause after a refusal.
        await vi.advanceTimersByTimeAsync(120_000)
        look()
        expect(stage.shown).toBe('idle')
        // A call that rang, gave way to another and rang again would make the list A, B, A: three
        // entries, but two different ids.
        expect(new Set(hasRung).size).toBe(hasRung.length)
        expect(stage.calls.joined).toEqual([])
        expect(stage.calls.faults).toEqual([])
        expect(stage.isInCall).toBe(false)
        // The controller is not disposed of here, so whatever repeats or waits during a call has
        // to stop with the call itself.
        expect(vi.getTimerCount()).toBe(0)
      },
    ),
    { numRuns: 500 },
  )
})
