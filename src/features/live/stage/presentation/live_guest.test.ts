/*
 * Runs the real `LiveGuest` and `OwnStanding` of two phones against a stage kept in memory, on
 * fake time. Requests reach that stage after a delay and can get lost, while its events arrive at
 * the phones at once, so answers and events can overtake each other. Named scenes come first, with
 * exact times. Two property tests then play random acts and compare what the phones send with what
 * the member chose and what the service holds.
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
import { wait } from '@/platform/time/timers'
import { FakePhone } from '../../data/testing'
import { GuestTrouble } from '../../domain/guest_trouble'
import type { LiveEvent } from '../../domain/live_event'
import { type LiveRoomState, withEvent } from '../../domain/live_room_state'
import type { LiveViewing } from '../../domain/live_viewing'
import type { GuestStanding } from '../../domain/stream_details'
import { OwnStanding } from '../../presentation/own_standing'
import { LiveGuest } from './live_guest'

// The clock is faked before a scene is built, because opening a phone already starts its first
// `find`.
beforeEach(() => {
  vi.useFakeTimers()
  vi.stubGlobal('navigator', {})
  vi.stubGlobal('RTCPeerConnection', {})
  collectReports()
})
afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

/**
 * The async variant lets promise callbacks run between the timers, and requests are chains of
 * both. `pass(0)` therefore still runs what is ready without moving the clock.
 */
const pass = (milliseconds: number) => vi.advanceTimersByTimeAsync(milliseconds)
const refusal = (code: string, statusCode = 409) => new ApiException({ statusCode, code })

/** A stage with one member, who has opened the stream on two phones. */
function stageWithPhones() {
  // What the service holds. `asked` and `seat` are indexes of phones, so 0 is a real value and has
  // to be compared with `undefined`. An invitation belongs to the member and counts on both
  // phones.
  const stage: { asked?: number; invited?: true; seat?: number; muted?: true } = {}
  /** What was done although the member did not want it. */
  const wrongs: string[] = []
  // `loses` is a queue shared by all requests of both phones: each attempt takes one entry.
  // `request` is lost before its work is done, `answer` after it. `isLost` makes an attempt fail
  // outright instead of being repeated.
  const line = { isLost: false, answersTake: 20, loses: [] as ('request' | 'answer')[] }
  // Phones hear this within the call, without the delay of a request. An event can so arrive
  // before the answer to the very request that caused it.
  const tell = (event: Partial<LiveEvent>, only?: number) => {
    for (const [i, phone] of phones.entries())
      if (only === undefined || only === i) phone.hear({ streamId: 's', ...event } as LiveEvent)
  }
  // The "yes" is marked as used before the phones hear anything. Both are told `onAir`, so the
  // phone that didn't ask has to find out by itself that it must not send.
  const seat = (phone: number) => {
    stage.seat = phone
    phones[phone]!.hasLedSomewhere()
    delete stage.asked
    delete stage.invited
    tellGuests()
    tell({ kind: 'onAir' })
  }
  // Only the phone that asked hears of the refusal. The entry goes last, as its index is still
  // needed to reach that phone.
  const refuse = () => {
    if (stage.asked === undefined) return
    phones[stage.asked]!.hasLedSomewhere()
    tell({ kind: 'declined' }, stage.asked)
    delete stage.asked
  }
  const tellGuests = () =>
    tell({ kind: 'guests', guests: stage.seat === undefined ? [] : [{ id: 'me' } as never] })
  // A mute ends with the seat: the empty list lifts it on both phones, and whoever comes on stage
  // next starts unmuted.
  const takeOff = () => {
    if (stage.seat === undefined) return
    tell({ kind: 'offAir' }, stage.seat)
    delete stage.seat
    delete stage.muted
    tell({ kind: 'guestMicrophones', mutedGuestIds: [] })
    tellGuests()
  }

  // `number` is the index by which the stage knows this phone. Everything the guest needs from
  // outside is answered from this closure, so a test changes a field of the phone and then tells
  // the guest to look again.
  function openPhone(number: number) {
    /** Said again when its answer is lost, as long as somebody wants it. `isKeyed`: the service knows a repeat. */
    const request = async <T>(work: () => T, signal?: AbortSignal, isKeyed = false): Promise<T> => {
      // Outlives the single attempt. A keyed request whose answer was lost returns this on its
      // repeat; without a key the work is done a second time.
      let done: { answer: T } | undefined
      const attempts = async () => {
        // With the usual delays an attempt arrives after 20 ms and is answered after 40. If the
        // first one is lost, the repeat arrives at 340 ms and its answer at 360.
        for (let repeats = 0; ; repeats++) {
          // A request on its way can't be called back. A repeat can while it waits, and then arrives at once.
          await wait(repeats ? 300 : 20)
          if (repeats && signal?.aborted) throw new ApiException({})
          // Taken before `isLost` is looked at, so an attempt on a cut line uses up an entry, too.
          const lost = line.loses.shift()
          if (line.isLost) throw new ApiException({})
          if (lost !== 'request' && !(isKeyed && done)) done = { answer: work() }
          await wait(line.answersTake)
          if (!lost) return done!.answer
        }
      }
      // Giving up rejects the caller at once, but doesn't stop a first attempt: aborted after 10
      // ms, its work is still done at 20. The race also takes care of the later rejection of
      // whichever side loses.
      const givenUp = new Promise<never>((_, fail) =>
        signal?.addEventListener('abort', () => fail(new ApiException({}))),
      )
      return Promise.race([attempts(), givenUp])
    }
    const device = new FakePhone()
    const capture = new CaptureCoordinator(() => {})
    const phone = {
      ...{
        consents: 0,
        isTalking: false,
        isSeen: true,
        isSmall: false,
        hasSaidNo: false,
      },
      told: [] as string[],
      /** What stands on the screen of all that. */
      reads: undefined as string | undefined,
      /** The member's last "yes": over when it has led somewhere. */
      yes: { isOver: true, isTakenBack: true },
    }
    /** The "yes" by which the member asks, or is on stage, as the service knows. */
    let heard = phone.yes
    // A new object each time. A request on its way keeps the "yes" it was sent for, and can tell
    // that this one is over even if the member has said another since.
    const sayYes = () => (phone.yes = { isOver: false, isTakenBack: false })
    const sayNo = () => {
      phone.hasSaidNo = true
      phone.yes.isTakenBack = true
    }
    // Looks at the "yes" the service acted on, not at the latest one. Freeing an ask or a seat
    // while that "yes" still stands is noted as a wrong.
    const takeBack = (work: () => void) => {
      if (!heard.isTakenBack) wrongs.push('taken back')
      work()
    }
    let viewing: LiveViewing = { phase: 'joining' }
    let room = { mutedGuestIds: [], ended: false, stream: {} } as never as LiveRoomState
    const standing = new OwnStanding('s', 'me', {
      ask(_, signal) {
        const yes = sayYes()
        // The same phone may ask twice without harm, but an ask from the other phone first refuses
        // the earlier one. While an invitation stands, the ask leaves no trace. A repeat that
        // arrives after its "yes" has led to a seat or a refusal is noted as a wrong.
        return request(() => {
          if (stage.seat === number) wrongs.push('still there')
          if (stage.seat !== undefined) throw refusal('forbidden', 403)
          if (stage.invited) return
          if (stage.asked !== undefined && stage.asked !== number) refuse()
          if (yes.isOver) wrongs.push('asked again')
          stage.asked = number
          heard = yes
        }, signal)
      },
      // The host may accept while this is on its way, so it frees the seat as well as the ask.
      // Both only if they are this phone's own.
      withdrawAsk: (_, { signal }) =>
        request(() => {
          if (stage.asked === number) takeBack(() => delete stage.asked)
          if (stage.seat === number) takeBack(takeOff)
        }, signal),
      answerInvitation(_, accept, signal) {
        const yes = accept ? sayYes() : phone.yes
        const answer = () => {
          if (!stage.invited) throw refusal('forbidden', 403)
          delete stage.invited
          if (!accept) return tell({ kind: 'inviteDropped' })
          heard = yes
          seat(number)
        }
        // Keyed, because the first arrival uses up the invitation: a repeat after a lost answer
        // would otherwise be refused as `forbidden` although the member has the seat.
        return request(answer, signal, true)
      },
      // Frees the seat whichever phone holds it. A phone that has lost the seat to the other one
      // must therefore not send this.
      leaveStage: (_, __, { signal }) =>
        request(() => (stage.seat === number ? takeBack(takeOff) : takeOff()), signal),
    })
    const standingThere = (): GuestStanding => {
      if (stage.seat === number) return 'onAir'
      return stage.asked === number ? 'asked' : stage.invited ? 'invited' : 'none'
    }
    // The standing is read when the request arrives and travels back for `answersTake`. What the
    // phone hears in between is newer than this answer.
    const look = () =>
      void standing.read(request(() => ({ guestStanding: standingThere() }))).then(() => guest.lookAgain())
    standing.doubts.listen(() => void wait(100).then(look))
    const guest = new LiveGuest('s', {
      memberId: 'me',
      standing,
      // Tells a seat that is gone from one that the member's other phone holds.
      heartbeat: () =>
        request(() => {
          if (stage.seat === undefined) throw refusal('guest_not_on_air')
          if (stage.seat !== number) throw refusal('live_elsewhere')
        }),
      registerCapture: yieldCapture => capture.registerLive(yieldCapture),
      makeOwn(how) {
        phone.consents++
        return device.makeOwn(how)
      },
      heartbeatInterval: () => 1_000,
      viewing: () => viewing,
      isSeen: () => phone.isSeen,
      isOnScreen: () => phone.isSeen && !phone.isSmall,
      joinAnew() {},
      askBeforeEnd: () => () => {},
      tell(error) {
        sayNo()
        phone.told.push(error instanceof GuestTrouble ? error.trouble : error.name)
      },
      tellNews(news, overtaken) {
        phone.told.push(news)
        phone.reads = news
        overtaken.addEventListener('abort', () => void (phone.reads = undefined))
      },
    })
    // Not asked yet: this is for who comes on stage without a choice.
    phone.consents = 0
    guest.roomChanged(room)
    // The guest reads `viewing` through its needs, so it is replaced before the guest is told. The
    // old media are left last, after the guest has had the chance to take its devices off them.
    const view = (next: LiveViewing) => {
      const before = viewing
      viewing = next
      guest.viewingChanged()
      if (before.phase === 'watching' && before !== next) void before.media.leave()
    }
    const lose = () => view({ phase: 'reconnecting' })
    // A lost stream counts as a "no", since the guest then leaves the stage by itself. Until the
    // next `join`, nothing may be sent.
    const giveUp = (error = refusal('live_media_lost')) => {
      sayNo()
      view({ phase: 'lost', stopped: false, error })
    }
    /** As the viewer does it: by new media each time. */
    const find = async () => {
      if (viewing.phase === 'watching') return guest.viewingChanged()
      const waiting: LiveViewing = { phase: 'reconnecting' }
      view(waiting)
      const media = await device.makeMedia()
      await media.watch({ url: '', token: '', replacing: false }, 'nino')
      // The object itself is the mark of this attempt. If `lose` or a second `find` has put
      // another one in its place meanwhile, these media came too late and are left.
      if (viewing === waiting) view({ phase: 'watching', media })
      else void media.leave()
    }
    void find()
    const see = (isSeen: boolean) => {
      phone.isSeen = isSeen
      guest.viewingChanged()
    }
    let call: CallCaptureReservation | undefined
    // A call is a "no" to the stage, except for who has only asked: they use no devices yet and go
    // on waiting while they talk.
    const takeCall = () => {
      if (standing.state !== 'asked') sayNo()
      const taken = (call ??= capture.reserveForCall())
      // After a quick `hangUp` the reservation is no longer `call`, and its late success must not
      // mark the phone as talking.
      void taken.acquire().then(() => {
        phone.isTalking = taken === call
      })
    }
    const hangUp = () => {
      void call?.release(async () => {})
      call = undefined
      phone.isTalking = false
    }
    // Adds to `phone` itself instead of copying it: the needs above go on writing `consents`,
    // `told` and `reads`, and the tests read them here.
    return Object.assign(phone, {
      takeCall,
      hangUp,
      ...{ guest, device, capture, look, lose, giveUp, find, see, standingThere },
      // Only here is an earlier "no" cleared, so `hasSaidNo` means a "no" since the last attempt
      // to join.
      join(mode: 'camera' | 'audio', how: 'ask' | 'accept' = 'ask') {
        phone.hasSaidNo = false
        return guest.join(mode, how)
      },
      leave() {
        sayNo()
        guest.leave()
      },
      // The guest comes last, when both standing and room know of the event, because `roomChanged`
      // looks at the two together.
      hear(event: LiveEvent) {
        standing.hear(event)
        // An invitation takes the place of an ask.
        if (standing.state === 'invited') phone.yes.isTakenBack = true
        room = withEvent(room, event)
        guest.roomChanged(room)
      },
      // Marks the "yes" the service has heard. A newer one whose request is still on its way stays
      // open.
      hasLedSomewhere: () => void (heard.isOver = true),
      standing: () => standing.state,
      /** What the others get. */
      sent: () => device.room?.gets ?? { microphone: false, camera: false },
      isSending: () => Object.values(device.room?.gets ?? {}).some(Boolean),
    })
  }
  // `tell` and `seat` read this constant, so opening a phone must not cause an event before both
  // exist.
  const phones = [openPhone(0), openPhone(1)] as const
  return {
    stage,
    phones,
    line,
    wrongs,
    refuse,
    accept: () => stage.asked !== undefined && seat(stage.asked),
    // Takes the place of an ask, so `asked` and `invited` are not both set. Nobody on stage can be
    // invited.
    invite() {
      if (stage.seat !== undefined) return
      stage.invited = true
      delete stage.asked
      tell({ kind: 'invited' })
    },
    uninvite() {
      if (!stage.invited) return
      delete stage.invited
      tell({ kind: 'inviteDropped' })
    },
    mute(muted: boolean) {
      if (stage.seat === undefined) return
      if (muted) stage.muted = true
      else delete stage.muted
      tell({ kind: 'guestMicrophones', mutedGuestIds: muted ? ['me'] : [] })
    },
    takeOff,
    tellGuests,
  }
}

// The second `join` finds the errand of the first under way and returns, which is why one consent
// is counted for two calls.
test('the phone that has asked sends, the other one watches, and a call ends it', async () => {
  const { phones, accept, mute, takeOff, stage } = stageWithPhones()
  const [phone, tablet] = phones
  await pass(50)
  void phone.join('camera')
  void phone.join('camera')
  await pass(200)
  expect([phone.consents, phone.standing(), phone.isSending()]).toEqual([1, 'asked', false])
  accept()
  await pass(200)
  expect([phone.isSending(), tablet.isSending()]).toEqual([true, false])
  expect(phone.guest.state).toMatchObject({ microphoneOn: true, cameraOn: true, isMuted: false })
  mute(true)
  await pass(100)
  expect([phone.sent().microphone, phone.guest.state?.isMuted]).toEqual([false, true])
  mute(false)
  await pass(100)
  expect([phone.sent().microphone, phone.told, phone.reads]).toEqual([true, ['heard'], 'heard'])
  // The guest talks to somebody in the room.
  mute(true)
  // No time has passed since the mute: `#heedMute` withdraws the old news before it first waits.
  expect(phone.reads).toBeUndefined()
  void phone.guest.toggleMicrophone()
  mute(false)
  await pass(100)
  // `splice(1)` takes out the two new entries and leaves `heard`, on which the later expectations
  // build.
  expect([phone.sent().microphone, phone.told.splice(1)]).toEqual([false, ['staysOff', 'mayTalk']])
  expect(phone.reads).toBe('mayTalk')
  void phone.guest.toggleMicrophone()
  await pass(100)
  expect([phone.sent().microphone, phone.reads]).toEqual([true, undefined])
  phone.device.isRefused = true
  phone.device.lose('audio')
  await pass(50)
  expect(phone.guest.state?.microphoneOn).toBe(false)
  phone.device.isRefused = false

  takeOff()
  await pass(200)
  expect([phone.isSending(), phone.told, phone.reads]).toEqual([false, ['heard', 'offAir'], 'offAir'])
  void phone.join('camera')
  await pass(200)
  accept()
  await pass(200)
  expect(phone.reads).toBeUndefined()

  const call = phone.capture.reserveForCall()
  const taking = call.acquire()
  await pass(100)
  await taking
  expect([phone.isSending(), phone.standing(), stage.seat]).toEqual([false, 'none', undefined])
  await expect(phone.join('audio')).rejects.toThrow(CaptureBusy)
  // Two consents, because the third `join` failed at the capture before it made any media. The
  // call added no news either: the guest had already released its media by leaving, so `lookAgain`
  // found nothing to announce.
  expect([phone.consents, phone.told.length]).toEqual([2, 2])
})

test('nobody comes on air by the small window, but whoever is on air stays so there', async () => {
  const { phones, accept } = stageWithPhones()
  const [phone] = phones
  const lieSmall = async (isSmall: boolean) => {
    phone.isSmall = isSmall
    phone.guest.lookAgain()
    await pass(200)
    return phone.isSending()
  }
  void phone.join('audio')
  await lieSmall(true)
  accept()
  await pass(200)
  expect([phone.standing(), phone.isSending()]).toEqual(['onAir', false])
  // The first look at the full screen starts the sending and sets `#hasBegun`. From then on being
  // seen is enough, also in the small window.
  expect([await lieSmall(false), await lieSmall(true)]).toEqual([true, true])
  // Losing the stream does not end the stay on stage, so `#hasBegun` remains and the new media may
  // start without the full screen.
  phone.lose()
  phone.find()
  await pass(200)
  expect(phone.isSending()).toBe(true)
})

// Tried once with an ask and once from the seat: the phase `lost` makes the guest leave in both
// cases, and the service has to hear of it.
test('nobody waits for the stage, or stands there, by a stream that has not come back', async () => {
  const { phones, accept, stage } = stageWithPhones()
  const [phone] = phones
  void phone.join('audio')
  await pass(200)
  phone.giveUp()
  await pass(200)
  expect([phone.standing(), stage.asked]).toEqual(['none', undefined])
  phone.find()
  void phone.join('audio')
  await pass(200)
  accept()
  await pass(200)
  phone.giveUp()
  await pass(200)
  expect([phone.isSending(), phone.standing(), stage.seat]).toEqual([false, 'none', undefined])
})

test('whoever looks again before the service has heard of their ask has asked all the same', async () => {
  const { phones, accept, line } = stageWithPhones()
  const [phone] = phones
  line.loses = ['request']
  void phone.join('audio')
  await pass(40)
  line.answersTake = 700
  // This look arrives at 60 ms, before the lost ask is repeated, and finds `none`. Its answer
  // comes back at 760 ms, when the ask has long been made, and must not undo it.
  phone.look()
  await pass(2_000)
  expect(phone.standing()).toBe('asked')
  accept()
  await pass(1_500)
  expect(phone.isSending()).toBe(true)
})

test('whoever says yes comes at once, and a slow answer to it changes nothing any more', async () => {
  const { phones, invite, takeOff, line } = stageWithPhones()
  const [phone] = phones
  invite()
  line.answersTake = 700
  void phone.join('audio', 'accept')
  await pass(35)
  expect(phone.standing()).toBe('coming')
  await pass(25)
  // The event has put the member on stage; the answer to their "yes" is still on its way. When it
  // comes, they have been taken off, and it must not bring them back.
  expect(phone.standing()).toBe('onAir')
  takeOff()
  await pass(2_000)
  expect([phone.standing(), phone.isSending()]).toEqual(['none', false])
})

test('an invitation that is withdrawn while its guest chooses how to come is no ask', async () => {
  const { phones, invite, uninvite, stage } = stageWithPhones()
  const [phone] = phones
  invite()
  const refused = () => expect(phone.join('audio', 'accept')).rejects.toMatchObject({ trouble: 'notInvited' })
  // The expectation is attached before time passes, so that the rejection finds a handler.
  const joining = refused()
  uninvite()
  await pass(200)
  await joining
  // This time `join` throws before it makes any media, so the count of consents stays at 1.
  await refused()
  expect([stage.asked, phone.consents]).toEqual([undefined, 1])
})

test('a phone that comes back too late leaves the seat to the other one', async () => {
  const { phones, accept, stage } = stageWithPhones()
  const [phone] = phones
  void phone.join('audio')
  await pass(200)
  accept()
  await pass(200)
  phone.lose()
  // The other phone has the seat, and this one has not heard of it.
  stage.seat = 1
  // With this code the guest forgets its standing before it leaves. A `leaveStage` sent from here
  // would empty the seat of phone 1.
  phone.giveUp(refusal('live_elsewhere'))
  await pass(200)
  expect([phone.standing(), stage.seat]).toEqual(['none', 1])
})

test('whoever is turned out is neither seen nor heard from that moment on', async () => {
  const { phones, accept } = stageWithPhones()
  const [phone] = phones
  void phone.join('camera')
  await pass(200)
  accept()
  await pass(200)
  expect(phone.isSending()).toBe(true)
  phone.hear({ kind: 'banned', streamId: 's' })
  // Only promise callbacks run here. The sending has to stop without any timer.
  await pass(0)
  expect(phone.isSending()).toBe(false)
})

test('nothing opens that its owner has turned off, or while the app is put away', async () => {
  const { phones, accept, mute, stage } = stageWithPhones()
  const [phone] = phones
  const open = async () => {
    await pass(200)
    return phone.device.open
  }
  const loseLine = async () => {
    phone.lose()
    expect(await open()).toEqual([])
    phone.find()
  }
  void phone.join('camera')
  await pass(200)
  phone.see(false)
  accept()
  expect(await open()).toEqual([])
  phone.see(true)
  // The service is still being asked for the seat.
  await pass(10)
  // Put away between the question to the service and the opening of the devices: what allows the
  // opening has to be asked again after the wait.
  phone.see(false)
  expect(await open()).toEqual([])
  phone.see(true)
  expect(await open()).toEqual(['audio', 'video'])
  mute(true)
  phone.see(false)
  mute(false)
  // An unmute is heeded only once the member sees the stream. Until then the microphone stays
  // held, while the camera, already on air, goes on.
  expect(await open()).toEqual(['video'])
  phone.see(true)
  expect(await open()).toEqual(['audio', 'video'])

  phone.device.isRefused = true
  phone.device.lose('video')
  await pass(50)
  phone.device.isRefused = false
  void phone.guest.toggleMicrophone().catch(() => {})
  await loseLine()
  // The camera was refused and the microphone turned off, so the new connection opens nothing. The
  // seat of phone 0 is kept all the same.
  expect([await open(), stage.seat]).toEqual([[], 0])
})

test('whoever is taken off while the camera still opens is not heard any more', async () => {
  const { phones, accept, takeOff } = stageWithPhones()
  const [phone] = phones
  void phone.join('camera')
  await pass(200)
  phone.device.takes.video = 60_000
  accept()
  await pass(200)
  expect(phone.isSending()).toBe(true)
  takeOff()
  // No time passes after `takeOff`: the microphone must fall silent within the event, although the
  // camera would need a minute to open.
  expect(phone.isSending()).toBe(false)
})

test('whoever goes away before they are asked for their devices asks nobody', async () => {
  const { phones, stage } = stageWithPhones()
  const [phone] = phones
  void phone.join('audio')
  await pass(10)
  // The devices are still being asked for. When they come, the errand is over, and `join` returns
  // before it asks the host.
  phone.leave()
  await pass(200)
  expect([phone.consents, phone.standing(), stage.asked]).toEqual([1, 'none', undefined])
})

test('whoever goes away while their yes is on its way leaves no device open', async () => {
  const { phones, invite, stage } = stageWithPhones()
  const [phone] = phones
  invite()
  void phone.join('camera')
  await pass(40)
  expect(phone.device.open).toHaveLength(2)
  phone.leave()
  // `leave` closes the devices within the call and doesn't wait for the service, whose seat is
  // given back afterwards.
  expect(phone.device.open).toEqual([])
  await pass(200)
  expect([phone.isSending(), phone.standing(), stage.seat]).toEqual([false, 'none', undefined])
})

// `choice` is a model of what the member wants, kept beside the real guest. Each act changes it
// only when the guest would heed that act, or the two would drift apart.
test('whatever becomes of the line and of a mute, the others get what a guest has chosen last', async () => {
  type Phone = ReturnType<typeof stageWithPhones>['phones'][0]
  interface Choice {
    microphone: boolean
    camera: boolean
    facing: 'user' | 'environment'
    isTurning?: boolean
  }
  const acts = {
    voice({ guest }, choice) {
      if (guest.state) choice.microphone = !choice.microphone
      void guest.toggleMicrophone()
    },
    camera({ guest }, choice) {
      // Follows what the camera does now, not the last choice, because `toggleCamera` does the
      // same. While the camera turns, the guest ignores the act, and so does the model.
      if (guest.state && !guest.state.isCameraTurning) choice.camera = !guest.state.cameraOn
      void guest.toggleCamera()
    },
    flip({ guest }, choice) {
      if (!guest.state?.cameraOn || choice.isTurning) return
      choice.isTurning = true
      // The side counts as changed only when the flip is done, and a second flip is held back
      // until then.
      void guest.flipCamera().then(() => {
        choice.isTurning = false
        choice.facing = choice.facing === 'user' ? 'environment' : 'user'
      })
    },
    cut: ({ device }) => device.room.cut(),
    mend: ({ device }) => device.room.mend(),
    lose: phone => phone.lose(),
    find: phone => void phone.find(),
    hide: phone => phone.see(false),
    see: phone => phone.see(true),
    mute: phone => phone.mute(true),
    unmute: phone => phone.mute(false),
  } satisfies Record<string, (phone: Phone & { mute: (on: boolean) => void }, choice: Choice) => void>
  const act = fc.tuple(
    fc.constantFrom(...(Object.keys(acts) as (keyof typeof acts)[])),
    fc.constantFrom(0, 10, 45, 100, 1_500),
  )
  await fc.assert(
    fc.asyncProperty(fc.boolean(), fc.array(act, { maxLength: 20 }), async (camera, steps) => {
      const { phones, accept, mute, stage } = stageWithPhones()
      const phone = Object.assign(phones[0], { mute })
      const choice: Choice = { microphone: true, camera, facing: 'user' }
      void phone.join(camera ? 'camera' : 'audio')
      await pass(100)
      accept()
      for (const [name, time] of steps) {
        acts[name](phone, choice)
        await pass(time)
      }
      // Whatever the steps have left behind, the phone is now seen and connected again, and gets
      // time to settle before the comparison.
      phone.see(true)
      phone.device.room.mend()
      void phone.find()
      await pass(500)
      // `camera` is `false` or the side that is sent: a camera that is on and faces the member is
      // expected as `user`.
      expect(phone.sent()).toEqual({
        microphone: choice.microphone && !stage.muted,
        camera: choice.camera && choice.facing,
      })
      // All 300 runs share one fake clock, so a guest left alive would go on working in the next
      // run.
      phone.guest.dispose()
    }),
    { numRuns: 300 },
  )
})

test('in any order, only the phone that was asked sends, and none after the end', async () => {
  type Scene = ReturnType<typeof stageWithPhones>
  const acts = {
    wait: () => {},
    join({ phones }, i) {
      phones[i].find()
      void phones[i].join('camera').catch(() => {})
    },
    // What leads to the stage, or the others would hardly ever meet somebody there.
    enter: (scene, i) => {
      acts.join(scene, i)
      // The host accepts 110 ms later, while the following steps already run. They may have
      // withdrawn the ask by then, or the other phone may have replaced it.
      void wait(110).then(scene.accept)
    },
    choose({ phones }, i) {
      phones[i].find()
      void phones[i].join('camera', 'accept').catch(() => {})
    },
    leave: ({ phones }, i) => phones[i].leave(),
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
    uninvite: scene => scene.uninvite(),
    refuse: scene => scene.refuse(),
    takeOff: scene => scene.takeOff(),
    // Somebody else has come or gone.
    others: scene => scene.tellGuests(),
    cut: ({ line }) => void (line.isLost = true),
    mend: ({ line }) => void (line.isLost = false),
    late: ({ line }) => void (line.answersTake = 700),
    prompt: ({ line }) => void (line.answersTake = 20),
    loseRequest: ({ line }) => line.loses.push('request'),
    loseAnswer: ({ line }) => line.loses.push('answer'),
  } satisfies Record<string, (scene: Scene, phone: 0 | 1) => void>
  // `enter` stands in the list four times, three times here and once among the keys. The pauses
  // fall both inside a request of 40 ms and far behind it.
  const act = fc.tuple(
    fc.constantFrom('enter', 'enter', 'enter', ...(Object.keys(acts) as (keyof typeof acts)[])),
    fc.constantFrom<0 | 1>(0, 1),
    fc.constantFrom(0, 10, 25, 45, 100, 200, 1_500),
  )
  await fc.assert(
    fc.asyncProperty(fc.boolean(), fc.array(act, { maxLength: 40 }), async (isAlone, steps) => {
      // Removes what an earlier run has left, such as one that failed halfway, so that the count
      // of timers at the end speaks of this run alone.
      vi.clearAllTimers()
      const scene = stageWithPhones()
      for (const [name, phone, time] of steps) {
        acts[name](scene, isAlone ? 0 : phone)
        await pass(time)
        // Checked after each step, not only at the end: who sends has agreed to it, is in no call
        // and has not said "no" since.
        for (const each of scene.phones)
          if (each.isSending())
            expect([each.consents > 0, each.isTalking, each.hasSaidNo]).toEqual([true, false, false])
      }
      Object.assign(scene.line, { isLost: false, answersTake: 20, loses: [] })
      for (const each of scene.phones) each.hangUp()
      await pass(2_000)
      // On a cut line requests fail without a repeat, so a phone may not know how things stand
      // until it looks again.
      const wasCut = steps.some(([name]) => name === 'cut')
      // As after each new connection.
      if (wasCut) for (const each of scene.phones) each.look()
      await pass(2_000)
      for (const [i, each] of scene.phones.entries()) {
        expect(each.standing()).toBe(each.standingThere())
        // Holds in one direction only: whoever sends has the seat, but whoever has the seat may be
        // silent, for instance because the app is put away.
        if (each.isSending()) expect(scene.stage.seat).toBe(i)
      }
      // With two phones, one may rightly replace what the other has asked, and a cut line may
      // swallow a request. Wrongs are judged only without either.
      if (isAlone && !wasCut) expect(scene.wrongs).toEqual([])
      if (scene.stage.muted) expect(scene.phones.map(each => each.sent().microphone)).toEqual([false, false])
      for (const each of scene.phones) each.guest.dispose()
      await pass(3_000)
      expect(scene.phones.map(each => each.isSending())).toEqual([false, false])
      expect([scene.stage.asked, scene.stage.seat]).toEqual([undefined, undefined])
      // The wait before this is longer than the heartbeat interval of one second. A heartbeat or a
      // repeat that outlived `dispose` would still have a timer here.
      expect(vi.getTimerCount()).toBe(0)
    }),
    { numRuns: 1000 },
  )
})
