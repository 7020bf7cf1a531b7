/*
 * Tests `LiveGuest` with one member on two phones, against a service written out here that knows
 * who has asked, who is invited and who has the seat. Each phone has its own room, media and
 * capture coordinator, while the stage is shared. The service tells the phones of changes through
 * events, and its requests take time on fake timers, so tests can step in between sending and
 * arrival. Single tests pin down known orders of events; the last one tries random orders and
 * checks what must hold in all of them.
 */
import fc from 'fast-check'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { collectReports } from '@/core/auth/testing'
import {
  type CallCaptureReservation,
  CaptureBusy,
  CaptureCoordinator,
} from '@/core/livekit/capture_coordinator'
import { ApiException } from '@/core/network/api_exception'
import { wait } from '@/platform/timers'
import type { StageRepository } from '../../data/stage_repository'
import type { LiveEvent } from '../../domain/live_event'
import { awaited, type LiveRoomState, withEvent, withStanding } from '../../domain/live_room_state'
import type { LiveViewing } from '../../domain/live_viewing'
import { ScriptedLiveMedia } from '../../domain/scripted_live_media'
import { LiveGuest } from './live_guest'

beforeEach(() => {
  vi.useFakeTimers()
  collectReports()
})
afterEach(() => void vi.useRealTimers())

/**
 * Advances the fake clock and lets promises settle on the way, which the synchronous variant would
 * not do.
 */
const pass = (milliseconds: number) => vi.advanceTimersByTimeAsync(milliseconds)
const refusal = (code: string) => new ApiException({ statusCode: 409, code })

/** A stage with one member, who has opened the stream on two phones. */
function stageWithPhones() {
  // What the service knows. `asked` and `seat` hold the number of a phone, 0 or 1, so test them
  // against undefined and not for being falsy.
  const stage: { asked?: number; invited?: true; seat?: number; muted?: true } = {}
  let isLineLost = false
  // Without `only`, both phones hear the event. It reads `phones`, which is set last, so it must
  // not run while the phones are still being opened.
  const tell = (event: Partial<LiveEvent>, only?: number) => {
    for (const [i, phone] of phones.entries())
      if (only === undefined || only === i) phone.hear({ streamId: 's', ...event } as LiveEvent)
  }
  // Both phones hear `onAir`, although one of them has the seat. The other must find out by itself
  // that it is not meant.
  const seat = (phone: number) => {
    stage.seat = phone
    delete stage.asked
    delete stage.invited
    tell({ kind: 'onAir' })
    tell({ kind: 'guests', guests: [{ id: 'me' } as never] })
  }
  const takeOff = () => {
    if (stage.seat === undefined) return
    // Must come before the seat is deleted, since the seat says which phone to tell.
    tell({ kind: 'offAir' }, stage.seat)
    delete stage.seat
    // The mute belongs to the stay on stage: whoever comes next starts unmuted.
    delete stage.muted
    tell({ kind: 'guestMicrophones', mutedGuestIds: [] })
    tell({ kind: 'guests', guests: [] })
  }

  function openPhone(number: number) {
    // A request takes 20 ms to arrive and 20 ms to answer, so its work is done at 20 and the
    // caller hears of it at 40. A refusal thrown by the work skips the way back.
    const request = async (work: () => void) => {
      await wait(20)
      // Looked at on arrival: a line cut by then means that the work is never done.
      if (isLineLost) throw new ApiException({})
      work()
      await wait(20)
    }
    const media = new ScriptedLiveMedia()
    media.isRoomConnected = true
    const capture = new CaptureCoordinator(() => {})
    // `consents` counts answered device prompts, `isAskedOpen` says whether those devices are
    // still held, and `told` collects troubles and news in the order they came.
    const phone = { consents: 0, isAskedOpen: false, isTalking: false, isSeen: true, told: [] as string[] }
    let viewing: LiveViewing = { phase: 'watching', media }
    // Only the fields named here are filled; the casts hide that from the compiler.
    let room = {
      guestStanding: 'none',
      mutedGuestIds: [],
      ended: false,
      stream: {},
    } as never as LiveRoomState
    // The stored room changes before the guest hears of it, so calls back from the guest find the
    // new one.
    const change = (next: LiveRoomState) => {
      room = next
      guest.roomChanged(room)
    }
    const service: Partial<StageRepository> = {
      ask: () =>
        request(() => {
          if (stage.seat !== undefined) throw refusal('forbidden')
          // An ask while invited succeeds without changing anything: the invitation stands.
          if (stage.invited) return
          // There is one ask for the member. When the second phone asks, the first is told that it
          // was declined, and the ask moves over.
          if (stage.asked !== undefined && stage.asked !== number) tell({ kind: 'declined' }, stage.asked)
          stage.asked = number
        }),
      withdrawAsk: () =>
        request(() => {
          delete stage.asked
          // A withdrawal that arrives after the ask was accepted still frees the seat, but just
          // for the phone that holds it.
          if (stage.seat === number) takeOff()
        }),
      answerInvitation: (_, accept) =>
        request(() => {
          if (!stage.invited) throw refusal('forbidden')
          delete stage.invited
          // The phone that answers gets the seat, although both were invited.
          if (accept) seat(number)
          else tell({ kind: 'inviteDropped' })
        }),
      heartbeat: () =>
        request(() => {
          // An empty seat and a seat held by the other phone are refused with different codes.
          if (stage.seat === undefined) throw refusal('guest_not_on_air')
          if (stage.seat !== number) throw refusal('live_elsewhere')
        }),
      // Frees the seat whichever phone holds it, unlike a withdrawal.
      remove: () => request(takeOff),
    }
    /** Asks the service how it is. */
    const look = () => {
      const { seat, asked, invited } = stage
      // The seat goes before an ask, and an ask before an invitation. With the seat at phone 1,
      // phone 0 gets 'none'.
      const standing = seat === number ? 'onAir' : asked === number ? 'asked' : invited ? 'invited' : 'none'
      // `awaited` also gets the standing the phone has now, because an ask of its own may not have
      // reached the service yet.
      change(withStanding(room, awaited(room.guestStanding, standing)))
    }
    const guest = new LiveGuest('s', {
      memberId: 'me',
      service: service as StageRepository,
      registerCapture: yieldCapture => capture.registerLive(yieldCapture),
      // The prompt takes 30 ms. With the way to the service, an ask made by `join` arrives at 50
      // and is answered at 70.
      async askForDevices() {
        await wait(30)
        phone.consents++
        phone.isAskedOpen = true
        return { giveBack: () => void (phone.isAskedOpen = false) }
      },
      heartbeatInterval: () => 1_000,
      viewing: () => viewing,
      isSeen: () => phone.isSeen,
      joinAnew() {},
      stand: standing => change(withStanding(room, standing)),
      // Answered at once from the stage, without the delay of a request.
      doubtStanding: () => look(),
      tell: ({ trouble }) => phone.told.push(trouble),
      tellNews: news => phone.told.push(news),
    })
    guest.roomChanged(room)
    // The connection is being restored; `giveUp` is the end of such attempts, and `find` their
    // success. Each sets `viewing` before it tells the guest, who reads it through the callback.
    const lose = () => {
      viewing = { phase: 'reconnecting' }
      guest.viewingChanged()
    }
    const giveUp = (error = refusal('live_media_lost')) => {
      viewing = { phase: 'lost', stopped: false, error }
      guest.viewingChanged()
    }
    const find = () => {
      viewing = { phase: 'watching', media }
      guest.viewingChanged()
    }
    const see = (isSeen: boolean) => {
      phone.isSeen = isSeen
      guest.viewingChanged()
    }
    let call: CallCaptureReservation | undefined
    const takeCall = () => {
      // A second call to this keeps the reservation already there.
      const taken = (call ??= capture.reserveForCall())
      void taken.acquire().then(() => {
        // If the call was hung up or replaced while the capture was being acquired, this
        // reservation is no longer the current one and does not count as talking.
        phone.isTalking = taken === call
      })
    }
    const hangUp = () => {
      // Does nothing when there is no call, so the random test may hang up at any time.
      void call?.release(async () => {})
      call = undefined
      phone.isTalking = false
    }
    // Adds to the same `phone` object that the callbacks above change. A copy would freeze
    // `consents`, `isSeen` and the other plain values.
    return Object.assign(phone, {
      takeCall,
      hangUp,
      ...{ guest, media, capture, look, lose, giveUp, find, see },
      hear: (event: LiveEvent) => change(withEvent(room, event, 'me')),
      standing: () => room.guestStanding,
      // One open device is enough to count as sending.
      isSending: () => media.isMicrophoneOn || media.isCameraOpen,
    })
  }
  const phones = [openPhone(0), openPhone(1)] as const
  return {
    stage,
    phones,
    // Does nothing, and gives false, when nobody has asked.
    accept: () => stage.asked !== undefined && seat(stage.asked),
    invite() {
      if (stage.seat !== undefined) return
      stage.invited = true
      // The invitation takes the place of an open ask. A member on the seat cannot be invited.
      delete stage.asked
      tell({ kind: 'invited' })
    },
    mute(muted: boolean) {
      if (stage.seat === undefined) return
      if (muted) stage.muted = true
      else delete stage.muted
      tell({ kind: 'guestMicrophones', mutedGuestIds: muted ? ['me'] : [] })
    },
    takeOff,
    line: (isLost: boolean) => {
      isLineLost = isLost
    },
  }
}

test('the phone that has asked sends, the other one watches, and a call ends it', async () => {
  const { phones, accept, mute, takeOff, stage } = stageWithPhones()
  const [phone, tablet] = phones
  void phone.guest.join('camera')
  // The second press comes while the first is under way and must not bring a second prompt;
  // `consents` stays 1.
  void phone.guest.join('camera')
  await pass(200)
  expect([phone.consents, phone.standing(), phone.isSending()]).toEqual([1, 'asked', false])
  accept()
  await pass(200)
  expect([phone.isSending(), tablet.isSending()]).toEqual([true, false])
  expect(phone.guest.state).toMatchObject({ microphoneOn: true, cameraOn: true, isMuted: false })
  mute(true)
  await pass(100)
  expect([phone.media.isMicrophoneOn, phone.guest.state?.isMuted]).toEqual([false, true])
  mute(false)
  await pass(100)
  // The news 'heard' comes with the end of the mute. The mute itself has put nothing in the list.
  expect([phone.media.isMicrophoneOn, phone.told]).toEqual([true, ['heard']])
  // The device stops by itself, without a toggle, and the state has to follow.
  phone.media.drop('microphone')
  expect(phone.guest.state?.microphoneOn).toBe(false)

  takeOff()
  await pass(200)
  expect([phone.isSending(), phone.told]).toEqual([false, ['heard', 'offAir']])
  void phone.guest.join('camera')
  await pass(200)
  accept()
  await pass(200)

  const call = phone.capture.reserveForCall()
  const taking = call.acquire()
  await pass(100)
  await taking
  // The call takes the devices, and the phone also gives its seat back to the service.
  expect([phone.isSending(), phone.standing(), stage.seat]).toEqual([false, 'none', undefined])
  await expect(phone.guest.join('audio')).rejects.toThrow(CaptureBusy)
  // Two prompts for the two earlier joins: the one refused during the call never reached the
  // devices. The call has added no message either.
  expect([phone.consents, phone.told.length]).toEqual([2, 2])
})

test('nobody waits for the stage, or stands there, by a stream that has not come back', async () => {
  const { phones, accept, stage } = stageWithPhones()
  const [phone] = phones
  void phone.guest.join('audio')
  await pass(200)
  phone.giveUp()
  await pass(200)
  // Giving up must also withdraw the ask, or the host could still accept somebody who sees
  // nothing.
  expect([phone.standing(), stage.asked]).toEqual(['none', undefined])
  phone.find()
  void phone.guest.join('audio')
  await pass(200)
  accept()
  await pass(200)
  phone.giveUp()
  await pass(200)
  // The same from the seat: the phone stops sending and the service has its seat back.
  expect([phone.isSending(), phone.standing(), stage.seat]).toEqual([false, 'none', undefined])
})

test('whoever looks again before the service has heard of their ask has asked all the same', async () => {
  const { phones, accept } = stageWithPhones()
  const [phone] = phones
  void phone.guest.join('audio')
  // At 40 ms the prompt has been answered at 30, but the ask arrives at 50. The service would
  // still say 'none' here.
  await pass(40)
  phone.look()
  await pass(200)
  accept()
  await pass(200)
  expect(phone.isSending()).toBe(true)
})

test('a phone that comes back too late leaves the seat to the other one', async () => {
  const { phones, accept, stage } = stageWithPhones()
  const [phone] = phones
  void phone.guest.join('audio')
  await pass(200)
  accept()
  await pass(200)
  phone.lose()
  // It has not heard of it.
  stage.seat = 1
  phone.giveUp(refusal('live_elsewhere'))
  await pass(200)
  // Seat 1 must survive. A `remove` from the first phone would have freed it for both.
  expect([phone.standing(), stage.seat]).toEqual(['none', 1])
})

test('whoever is turned out is neither seen nor heard from that moment on', async () => {
  const { phones, accept } = stageWithPhones()
  const [phone] = phones
  void phone.guest.join('camera')
  await pass(200)
  accept()
  await pass(200)
  expect(phone.isSending()).toBe(true)
  phone.hear({ kind: 'banned', streamId: 's' })
  // No time passes, so the devices have to close without waiting for a request.
  await pass(0)
  expect(phone.isSending()).toBe(false)
})

test('nothing opens that its owner has turned off, or while the app is put away', async () => {
  const { phones, accept, mute, stage } = stageWithPhones()
  const [phone] = phones
  // Waits until everything under way has settled, then names the devices that are open.
  const open = async () => {
    await pass(200)
    return [phone.media.isMicrophoneOn && 'microphone', phone.media.isCameraOpen && 'camera'].filter(Boolean)
  }
  const loseLine = async () => {
    phone.lose()
    expect(await open()).toEqual([])
    phone.find()
  }
  void phone.guest.join('camera')
  await pass(200)
  // Hidden before the seat is given, so being on air must not open anything.
  phone.see(false)
  accept()
  expect(await open()).toEqual([])
  phone.see(true)
  // The service is still being asked for the seat.
  await pass(10)
  // Hidden again after 10 ms, while a request needs 20 to arrive. What was started while visible
  // must not open afterwards.
  phone.see(false)
  expect(await open()).toEqual([])
  phone.see(true)
  expect(await open()).toEqual(['microphone', 'camera'])
  mute(true)
  // Hidden while muted. The camera that is already open stays open, but the unmuted microphone
  // waits until the app is seen again.
  phone.see(false)
  mute(false)
  expect(await open()).toEqual(['camera'])
  phone.see(true)
  expect(await open()).toEqual(['microphone', 'camera'])

  // The camera dropped out and the microphone is switched off by hand. A connection that comes
  // back must open neither, and the seat stays.
  phone.media.drop('camera')
  void phone.guest.toggleMicrophone().catch(() => {})
  await loseLine()
  expect([await open(), stage.seat]).toEqual([[], 0])
})

test('whoever is taken off while the camera still opens is not heard any more', async () => {
  const { phones, accept, takeOff } = stageWithPhones()
  const [phone] = phones
  void phone.guest.join('camera')
  await pass(200)
  // A camera that never finishes opening. The microphone alone makes the phone count as sending.
  phone.media.setCamera = () => new Promise(() => {})
  accept()
  await pass(200)
  expect(phone.isSending()).toBe(true)
  takeOff()
  // Checked without letting time pass: closing must not wait for the camera.
  expect(phone.isSending()).toBe(false)
})

test('whoever goes away before they are asked for their devices asks nobody', async () => {
  const { phones, stage } = stageWithPhones()
  const [phone] = phones
  void phone.guest.join('audio')
  await pass(10)
  // Leaves at 10 ms, with the prompt due at 30. The prompt still ends and is counted, but no ask
  // follows it.
  phone.guest.leave()
  await pass(200)
  expect([phone.consents, phone.standing(), stage.asked]).toEqual([1, 'none', undefined])
})

test('whoever goes away while their yes is on its way leaves no device open', async () => {
  const { phones, invite, stage } = stageWithPhones()
  const [phone] = phones
  invite()
  void phone.guest.join('camera')
  // At 40 ms the devices are held and the yes is on its way, to arrive at 50.
  await pass(40)
  expect(phone.isAskedOpen).toBe(true)
  phone.guest.leave()
  expect(phone.isAskedOpen).toBe(false)
  // The yes still arrives and takes the seat, so the phone has to give it back afterwards.
  await pass(200)
  expect([phone.isSending(), phone.standing(), stage.seat]).toEqual([false, 'none', undefined])
})

test('in any order, only the phone that was asked sends, and none after the end', async () => {
  type Scene = ReturnType<typeof stageWithPhones>
  // The steps the random test can take. Rejections are swallowed, because a refused step is an
  // ordinary outcome here; what counts are the checks after it.
  const acts = {
    wait: () => {},
    join: ({ phones }, i) => void phones[i].guest.join('camera').catch(() => {}),
    // What leads to the stage, or the others would hardly ever meet somebody there.
    enter: (scene, i) => {
      acts.join(scene, i)
      // After 110 ms an undisturbed ask has arrived and been answered. If there is none by then,
      // accepting does nothing.
      void wait(110).then(scene.accept)
    },
    leave: ({ phones }, i) => phones[i].guest.leave(),
    withdraw: ({ phones }, i) => {
      // Withdrawing and declining are tried only from the standing they belong to.
      if (phones[i].standing() === 'asked') void phones[i].guest.withdrawAsk().catch(() => {})
    },
    decline: ({ phones }, i) => {
      if (phones[i].standing() === 'invited') void phones[i].guest.decline().catch(() => {})
    },
    camera: ({ phones }, i) => void phones[i].guest.toggleCamera().catch(() => {}),
    voice: ({ phones }, i) => void phones[i].guest.toggleMicrophone().catch(() => {}),
    hide: ({ phones }, i) => phones[i].see(false),
    see: ({ phones }, i) => phones[i].see(true),
    look: ({ phones }, i) => phones[i].look(),
    lose: ({ phones }, i) => phones[i].lose(),
    find: ({ phones }, i) => phones[i].find(),
    giveUp: ({ phones }, i) => phones[i].giveUp(),
    call: ({ phones }, i) => phones[i].takeCall(),
    hangUp: ({ phones }, i) => phones[i].hangUp(),
    mute: scene => scene.mute(true),
    unmute: scene => scene.mute(false),
    accept: scene => void scene.accept(),
    invite: scene => scene.invite(),
    takeOff: scene => scene.takeOff(),
    cut: scene => scene.line(true),
    mend: scene => scene.line(false),
  } satisfies Record<string, (scene: Scene, phone: 0 | 1) => void>
  // One step: what happens, on which phone, and how long to wait after it. 'enter' is listed three
  // times more, so that it is drawn more often. The short times fall between the stages of a
  // request, and 1,500 lasts beyond one heartbeat of 1,000.
  const act = fc.tuple(
    fc.constantFrom('enter', 'enter', 'enter', ...(Object.keys(acts) as (keyof typeof acts)[])),
    fc.constantFrom<0 | 1>(0, 1),
    fc.constantFrom(0, 10, 25, 45, 100, 200, 1_500),
  )
  await fc.assert(
    fc.asyncProperty(fc.boolean(), fc.array(act, { maxLength: 25 }), async (isAlone, steps) => {
      // Drops what a failed run may have left behind, as the timers are counted at the end.
      vi.clearAllTimers()
      const scene = stageWithPhones()
      for (const [name, phone, time] of steps) {
        // In half the worlds, so to speak, the member uses one phone: then all steps go to phone
        // 0.
        acts[name](scene, isAlone ? 0 : phone)
        await pass(time)
        // Holds after each step, however unsettled things are: whoever sends has answered a prompt
        // and is not in a call.
        for (const each of scene.phones)
          if (each.isSending()) expect([each.consents > 0, each.isTalking]).toEqual([true, false])
      }
      // Ends the disturbances, then leaves time for three heartbeats, so that a phone without the
      // seat learns of it.
      scene.line(false)
      for (const each of scene.phones) each.hangUp()
      await pass(3_000)
      // Once settled, sending is for the phone that has the seat. Earlier this may not hold, as a
      // phone needs time to hear of a change.
      for (const [i, each] of scene.phones.entries()) if (each.isSending()) expect(scene.stage.seat).toBe(i)
      const { asked } = scene.stage
      // Two phones in one moment may leave a seat that only silence frees, and so does a line that is gone.
      const givesBack = isAlone && !steps.some(([name]) => name === 'cut')
      // An ask that the service still keeps must be known to the phone, or nobody could withdraw
      // it.
      if (asked !== undefined && givesBack) expect(scene.phones[0].standing()).toBe('asked')
      if (scene.stage.muted)
        expect(scene.phones.map(each => each.media.isMicrophoneOn)).toEqual([false, false])
      // Disposing has to end everything: no device sends, ask and seat are given back where that
      // can be expected, and no heartbeat or other timer is left.
      for (const each of scene.phones) each.guest.dispose()
      await pass(3_000)
      expect(scene.phones.map(each => each.isSending())).toEqual([false, false])
      if (givesBack) expect([scene.stage.asked, scene.stage.seat]).toEqual([undefined, undefined])
      expect(vi.getTimerCount()).toBe(0)
    }),
    { numRuns: 300 },
  )
})
