/*
 * Runs the stream media against a fake phone whose devices and rooms take 30 ms a step, on a faked
 * clock that moves only when a test moves it. Tests act on the media or the member's own devices,
 * cut, mend or lose the room from the far side, and then compare what the others get, which videos
 * are shown and what is still open. Work that needs the clock goes through done or is started
 * before pass, since awaiting it directly would hang.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { collectReports } from '@/core/auth/testing'
import type { RoomVideo } from '@/core/livekit/room_video'
import type { LiveDrop } from '../domain/live_media'
import { FakePhone, type FakeRoom } from './testing'

beforeEach(() => {
  vi.useFakeTimers()
  vi.stubGlobal('navigator', {})
  collectReports()
})
afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

/**
 * Lets promises settle between the timers too, so chains of several waits move on.
 */
const pass = (milliseconds: number) => vi.advanceTimersByTimeAsync(milliseconds)
/** Settles with the work, and all that follows by itself. */
const done = async (work: Promise<unknown>) => {
  // Handlers are attached before the clock moves; otherwise a failure within the 200 ms would
  // count as an unhandled rejection.
  const ends = Promise.allSettled([work])
  await pass(200)
  const [end] = await ends
  // Thrown again so that callers can still expect a rejection.
  if (end!.status === 'rejected') throw end.reason
}
/**
 * Only the name tells two pictures apart when they are compared.
 */
const pictureOf = (name: string) => ({ track: name, mirrored: false, hidden: false }) as never as RoomVideo
const connection = { url: 'https://tavo.test', token: 't', replacing: false }

async function setUp() {
  const phone = new FakePhone()
  const media = await phone.makeMedia()
  const own = phone.makeOwn()
  const told: string[] = []
  // Drops and lost devices share one list, so a test that expects an exact list also proves that
  // nothing else was told.
  media.listenToDrops(drop => told.push(drop))
  own.losses.listen(device => told.push(device))
  return { phone, media, own, told }
}

/** A host before their camera. */
async function hosting() {
  const scene = await setUp()
  // Must come before publish, which takes the camera and microphone from what was shown last.
  scene.media.show(scene.own)
  await done(scene.own.setCamera(true))
  return scene
}

test('what a host has chosen last goes into one room after the other, and is given back', async () => {
  const { phone, media, own } = await hosting()
  expect(media.videos.host).toBeDefined()
  await done(media.publish(connection))
  expect(phone.room.gets).toEqual({ camera: 'user', microphone: true })
  // From here the first room holds back whatever is sent to it, so the new choices can only show
  // in the second one.
  phone.room.cut()
  await done(own.setMicrophone(false))
  await done(own.flipCamera())
  await done(media.publish(connection))
  expect(phone.rooms.map(each => each.isLeft)).toEqual([true, false])
  expect(phone.room.gets).toEqual({ camera: 'environment', microphone: false })
  await done(media.leave())
  // Counts open devices as well as rooms that were not left.
  expect(phone.left).toEqual([])
  expect(media.videos.host).toBeUndefined()
})

test('what is turned on while the line is being mended arrives when it is back', async () => {
  const { phone, media, own } = await setUp()
  await done(media.watch(connection, 'nino'))
  await own.setMicrophone(false)
  await done(media.goOnAir('tom', own))
  expect(phone.room.gets).toEqual({ camera: false, microphone: false })
  phone.room.cut()
  // Nobody waits for the line to read what they have chosen.
  await done(Promise.all([own.setCamera(true), own.setMicrophone(true)]))
  phone.room.mend()
  // No time has to pass: mending wakes the waiting sends, and only their promises must still run.
  await pass(0)
  expect(phone.room.gets).toEqual({ camera: 'user', microphone: true })
})

test('a host whose microphone is gone hears so, unless there is another one', async () => {
  const { phone, media, told } = await hosting()
  await done(media.publish(connection))
  // Ends the newest track of the microphone, then leaves time for another to open, which takes 30
  // ms. The result starts with whether the others hear a voice, followed by all that was told so
  // far.
  const lose = async () => {
    phone.lose('audio')
    await pass(100)
    return [phone.room.gets.microphone, ...told]
  }
  expect(await lose()).toEqual([true])
  // Now opening another microphone fails, so the loss can no longer be made good silently.
  phone.isRefused = true
  expect(await lose()).toEqual([false, 'microphone'])
})

test('whoever may not send is not on air, and sees no picture of theirs that nobody else gets', async () => {
  const { phone, media, own } = await setUp()
  await done(media.watch(connection, 'nino'))
  await done(media.goOnAir('tom', own))
  phone.letsSend = false
  await expect(done(own.setCamera(true))).rejects.toThrow('not here')
  expect(media.videos.guests).toEqual({})
  media.leaveAir()
  // The expectation is attached before the clock moves, for the same reason as in done.
  const failed = expect(media.goOnAir('tom', own)).rejects.toThrow('not here')
  // The fake room refuses only after the full 20 000 ms that goOnAir grants it, far beyond the 200
  // ms of done.
  await pass(20_000)
  await failed
})

test('a host who allows no microphone is seen all the same, and hears of it', async () => {
  const { phone, media, told } = await hosting()
  // The camera is open already, so the refusal meets the microphone alone.
  phone.isRefused = true
  await done(media.publish(connection))
  expect([phone.room.gets, told]).toEqual([{ camera: 'user', microphone: false }, ['microphone']])
})

test('who watches sees the host by whichever phone, and the guests beside', async () => {
  const { phone, media } = await setUp()
  // There is no room yet: the choice must be remembered and handed to the room once it is opened.
  media.setSound(false)
  await done(media.watch(connection, 'nino'))
  const { room } = phone
  expect(room.isHeard).toBe(false)
  // The host is there from two devices. Videos are gathered by member, and the later entry
  // replaces the earlier, so the picture named new wins.
  phone.others = [
    { id: 'nino:1', isAway: true, video: pictureOf('old') },
    { id: 'tom:3', isAway: false, video: pictureOf('tom') },
    { id: 'nino:2', isAway: false, video: pictureOf('new') },
  ]
  room.listener.changed()
  expect(media.videos).toEqual({ host: pictureOf('new'), guests: { tom: pictureOf('tom') } })
  // Called on the listener rather than by cutting the room, because a cut fake room lists no
  // others and the pictures would vanish.
  room.listener.reconnecting()
  expect(media.videos.isStill).toBe(true)
  room.listener.reconnected()
  expect(media.videos).toEqual({ host: pictureOf('new'), guests: { tom: pictureOf('tom') } })
})

test.each<[string, (room: FakeRoom) => unknown, LiveDrop[]]>([
  ['a lost line', room => room.lose(), ['network']],
  ['a closed room', room => room.lose('ROOM_DELETED'), ['ended']],
  ['a line that is gone for too long', room => room.cut(), ['network']],
  [
    'a line that comes back',
    async room => {
      room.cut()
      // Less than the 20 000 ms of patience, so mending must stop the timer before it tells of a
      // drop.
      await pass(15_000)
      room.mend()
    },
    [],
  ],
])('tells of %s once', async (_, happens, expected) => {
  const { phone, media, told } = await setUp()
  await done(media.watch(connection, 'nino'))
  await happens(phone.room)
  // Long enough for the patience to run out in the row that never mends, and for a second drop to
  // show if there were one.
  await pass(30_000)
  expect(told).toEqual(expected)
})

test('what fails is one kind of failure, told to its caller alone, and leaves no room behind', async () => {
  // The first step that asks gets the fault, here connecting; later steps find the list empty and
  // succeed.
  const faults = ['room' as const]
  const phone = new FakePhone(() => faults.pop())
  const media = await phone.makeMedia()
  const drops: LiveDrop[] = []
  media.listenToDrops(drop => drops.push(drop))
  await expect(done(media.watch(connection, 'nino'))).rejects.toMatchObject({ name: 'LiveMediaException' })
  // The fake room reports itself lost before connecting throws, yet no drop may be told, since the
  // caller hears of the failure already.
  expect([drops, phone.left]).toEqual([[], []])
  await media.leave()
  // Leaving is final: this is refused before a room is opened, so the clock need not move.
  await expect(media.watch(connection, 'nino')).rejects.toThrow('cancelled')
})

test('a host who leaves at any moment leaves nothing open', async () => {
  // Camera, room and microphone open one after the other, about 90 ms in all, so these moments
  // fall before, within and after each step.
  for (let time = 0; time < 120; time++) {
    const { phone, media, own } = await setUp()
    media.show(own)
    const publishing = media.publish(connection).catch(() => {})
    await pass(time)
    await media.leave()
    // Gives a step that was under way when the host left time to finish, so that a device opening
    // late would be noticed.
    await pass(200)
    await publishing
    expect(phone.left, `after ${time} ms`).toEqual([])
  }
})
