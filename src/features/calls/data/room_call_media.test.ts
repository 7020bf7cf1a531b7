/*
 * Drives `RoomCallMedia` through fake devices and a fake room, and compares what its getters show,
 * which events it tells and what the room was really given. `setUp` builds one phone with levers
 * to refuse or lose a device, to change who else is there and to make the call look again. Opening
 * a device, opening the room, joining it and sending a track each take a turn of the event loop,
 * so calls overlap and can overtake each other. The last test plays random happenings on such a
 * phone and checks that it ends in a consistent state.
 */
import fc from 'fast-check'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { type ErrorReporter, replaceReporter } from '@/core/errors/reporter'
import type { RoomListener } from '@/core/livekit/media_room'
import type { CameraWish } from '@/platform/capture/devices'
import { CaptureError, LentDevice } from '@/platform/capture/lent_device'
import { FakeTrack } from '@/platform/capture/testing'
import { DeviceRefused } from '../domain/device_refused'
import { RoomCallMedia } from './room_call_media'

let replaced: ErrorReporter
beforeEach(() => {
  vi.stubGlobal('navigator', {})
  // An error that is reported is thrown back at whoever reports it. Recorded messages are ignored,
  // for a refused camera leaves one in the normal course of a test.
  replaced = replaceReporter({
    reportError(error) {
      throw error
    },
    recordMessage() {},
    setIdentity() {},
    traceRequest: () => undefined,
  })
})
afterEach(() => {
  vi.unstubAllGlobals()
  replaceReporter(replaced)
})

/**
 * Twenty turns of the event loop. One would not do: a lost camera has to be opened again and then
 * sent, and each of these steps takes a turn of its own.
 */
const rest = async () => {
  for (let step = 0; step < 20; step++) await new Promise(setImmediate)
}

/** A phone with its devices, and a room that takes a while for everything. */
function setUp() {
  const tracks: FakeTrack[] = []
  // Looked at only when a device is opened, and after the wait, so a refusal that is added
  // meanwhile still counts. A track that is already live goes on.
  const refused = new Set<string>()
  const device = <Wish>(kind: 'audio' | 'video') =>
    new LentDevice<Wish>(async () => {
      await new Promise(setImmediate)
      if (refused.has(kind)) throw new CaptureError('denied')
      const track = new FakeTrack(kind)
      tracks.push(track)
      return track.asTrack
    })
  const [microphone, camera] = [device<'voice'>('audio'), device<CameraWish>('video')]
  // Each opening adds a new track and ended ones stay in the list, hence the check of
  // `readyState`.
  const live = (kind: string) => tracks.find(each => each.kind === kind && each.readyState === 'live')

  // Set when the room is opened. Until then `look` does nothing.
  let listener: RoomListener | undefined
  let isIn = false
  const sent: Record<'microphone' | 'camera', FakeTrack | undefined> = {
    microphone: undefined,
    camera: undefined,
  }
  const others: { id: string; isAway: boolean; video: undefined }[] = []
  const send = (source: keyof typeof sent) => ({
    async send(track: MediaStreamTrack | undefined) {
      await new Promise(setImmediate)
      sent[source] = track as unknown as FakeTrack | undefined
      // The fake room switches on what it is given. A muted microphone therefore counts as off
      // only if its track is withdrawn, ended, or disabled after the sending.
      if (sent[source]) sent[source].enabled = true
    },
  })
  const media = new RoomCallMedia({
    microphone,
    camera,
    openRoom: async heard => {
      await new Promise(setImmediate)
      listener = heard
      return {
        microphone: send('microphone'),
        camera: send('camera'),
        // A getter, since `isIn` changes after the room has been handed over.
        get isConnected() {
          return isIn
        },
        others,
        async connect() {
          await new Promise(setImmediate)
          isIn = true
        },
        async leave() {
          isIn = false
        },
      }
    },
  })
  const events: string[] = []
  media.listen(event => events.push(event))
  // A track that was sent and then lost is still in `sent`, but no longer live, so the other one
  // gets nothing of it.
  const gets = (source: keyof typeof sent) => sent[source]?.readyState === 'live' && sent[source].enabled
  return {
    media,
    events,
    refused,
    others,
    camera,
    live,
    lose: (kind: string) => live(kind)?.lose(),
    look: () => listener?.changed(),
    /** What the other one gets. */
    get sent() {
      return { micOn: gets('microphone') ?? false, cameraOn: gets('camera') ?? false }
    },
    get shown() {
      const { micOn, cameraOn } = media
      return { micOn, cameraOn }
    },
    // `[false]` when all is given back: not in the room, and no live track behind it. A forgotten
    // track would appear in the failed comparison.
    get left() {
      return [isIn, ...tracks.filter(each => each.readyState === 'live')]
    },
  }
}

const codeCamera = { facing: 'environment', width: 640, height: 480 } as const
const connection = { url: '', token: '', replacing: false }

test('without a camera it is still a call, without a microphone it is none', async () => {
  const phone = setUp()
  phone.refused.add('video')
  await phone.media.openDevices(true)
  await phone.media.connect(connection)
  await rest()
  expect(phone.sent).toEqual({ micOn: true, cameraOn: false })
  await expect(phone.media.setCamera(true)).rejects.toThrow(DeviceRefused)

  const mute = setUp()
  mute.refused.add('audio')
  await expect(mute.media.openDevices(true)).rejects.toThrow(DeviceRefused)
  await mute.media.close()
  await rest()
  expect(mute.left).toEqual([false])
})

test('the other one is there as long as anybody is, also while they come from another device', async () => {
  const { media, events, others, look } = setUp()
  await media.openDevices(false)
  await media.connect(connection)
  const phone = { id: 'nino:1', isAway: false, video: undefined }
  const laptop = { id: 'nino:2', isAway: false, video: undefined }
  const inTunnel = { ...phone, isAway: true }
  for (const there of [[phone], [phone, laptop], [inTunnel, laptop], [laptop], [], [laptop], [inTunnel]]) {
    // Changed in place, because the room holds this very array. The seven looks give four events:
    // `[phone]` is 'peerBack', the next three still have somebody with a line, `[]` is 'peerAway',
    // `[laptop]` is 'peerBack', and `[inTunnel]` alone is 'peerAway'.
    others.splice(0, others.length, ...there)
    look()
  }
  expect(events).toEqual(['peerBack', 'peerAway', 'peerBack', 'peerAway'])
})

test('a camera that another app has taken for a moment is on again, and one that stays away is off', async () => {
  const phone = setUp()
  await phone.media.openDevices(true)
  await phone.media.connect(connection)
  phone.lose('video')
  await rest()
  expect(phone.sent).toEqual({ micOn: true, cameraOn: true })
  phone.refused.add('video')
  phone.lose('video')
  await rest()
  expect([phone.sent, phone.shown]).toEqual(Array(2).fill({ micOn: true, cameraOn: false }))
})

test('whatever happens, the buttons say what is sent, and nothing is left after the end', async () => {
  type Phone = ReturnType<typeof setUp>
  const taps: Record<string, (phone: Phone) => unknown> = {
    'microphone on': ({ media }) => media.setMicrophone(true),
    'microphone off': ({ media }) => media.setMicrophone(false),
    'camera on': ({ media }) => media.setCamera(true),
    'camera off': ({ media }) => media.setCamera(false),
    flip: ({ media }) => media.flipCamera(),
    'microphone lost': phone => phone.lose('audio'),
    'camera lost': phone => phone.lose('video'),
    'both forbidden': phone => phone.refused.add('video').add('audio'),
    'both allowed': phone => phone.refused.clear(),
    'camera lent': ({ camera }) => {
      // Somebody else asks for the same camera with another wish, and lets go of it one turn
      // later, while the call may be using it.
      const end = camera.ask(codeCamera, { receive() {}, failed() {} })
      setImmediate(end)
    },
    wait: rest,
    // One turn only, so that the next happening falls into the middle of those still running.
    moment: () => new Promise(setImmediate),
  }
  // A refused device is the one failure a tap may have. Anything else fails the property.
  const expected = (error: unknown) => {
    if (!(error instanceof DeviceRefused)) throw error
  }
  await fc.assert(
    fc.asyncProperty(
      fc.boolean(),
      fc.array(fc.constantFrom(...Object.keys(taps)), { minLength: 5, maxLength: 40 }),
      async (isVideo, happenings) => {
        const phone = setUp()
        await phone.media.openDevices(isVideo)
        // Not awaited, so that the happenings come before, during and after the joining.
        const joining = phone.media.connect(connection)
        const running: Promise<unknown>[] = []
        for (const name of happenings) {
          // The async wrapper makes a rejection also of what a tap throws at once.
          const doing = (async () => taps[name]!(phone))().catch(expected)
          if (name === 'wait' || name === 'moment') await doing
          else running.push(doing)
        }
        await Promise.all([joining, ...running])
        await rest()
        expect(phone.shown).toEqual(phone.sent)
        expect(phone.media.videos.local !== undefined).toBe(phone.sent.cameraOn)

        // One wish is overtaken by the closing and one comes after it. Either may be rejected,
        // hence `allSettled`; what counts is that neither leaves a camera on.
        const closing = [phone.media.setCamera(true), phone.media.close(), phone.media.setCamera(true)]
        await Promise.allSettled(closing)
        await rest()
        expect(phone.left).toEqual([false])
        expect(phone.media.videos).toEqual({})
      },
    ),
  )
})
