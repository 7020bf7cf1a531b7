import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { collectReports } from '@/core/auth/testing'
import type { RoomListener } from '@/core/livekit/media_room'
import type { RoomVideo } from '@/core/livekit/room_video'
import type { CameraWish } from '@/platform/capture/devices'
import { CaptureError, LentDevice } from '@/platform/capture/lent_device'
import { FakeTrack } from '@/platform/capture/testing'
import { wait } from '@/platform/time/timers'
import type { LiveDrop } from '../domain/live_media'
import { RoomLiveMedia } from './room_live_media'

beforeEach(() => {
  vi.useFakeTimers()
  vi.stubGlobal('navigator', {})
  collectReports()
})
afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

const rest = () => vi.advanceTimersByTimeAsync(100)
const pictureOf = (name: string) => ({ track: name, mirrored: false, hidden: false }) as never as RoomVideo

/** A phone, and rooms that let somebody in unless they are to fail. */
function phone() {
  const tracks: FakeTrack[] = []
  const device = <Wish>(kind: 'audio' | 'video') =>
    new LentDevice<Wish>(async () => {
      if (world.isRefused) throw new CaptureError('denied')
      const track = new FakeTrack(kind)
      tracks.push(track)
      return track.asTrack
    })
  const world = {
    isRefused: false,
    fails: false,
    letsSend: true,
    others: [] as { id: string; isAway: boolean; video: RoomVideo }[],
  }
  const rooms: { listener: RoomListener; isIn: boolean; isHeard?: boolean; sent: Record<string, boolean> }[] =
    []
  const media = new RoomLiveMedia({
    microphone: device<'voice'>('audio'),
    camera: device<CameraWish>('video'),
    async openRoom(listener) {
      const room: (typeof rooms)[0] = { listener, isIn: false, sent: {} }
      rooms.push(room)
      const send = (name: string) => ({
        async send(track?: MediaStreamTrack) {
          if (track && !world.letsSend) throw new Error('not here')
          room.sent[name] = track?.readyState === 'live'
        },
      })
      return {
        microphone: send('microphone'),
        camera: send('camera'),
        get isConnected() {
          return room.isIn
        },
        get others() {
          return room.isIn ? world.others : []
        },
        async mayPublish(within) {
          if (world.letsSend) return
          await wait(within)
          throw new Error('not here')
        },
        async connect() {
          if (world.fails) {
            listener.lost('UNKNOWN_REASON')
            throw new Error('no way in')
          }
          room.isIn = true
        },
        async leave() {
          room.isIn = false
        },
        setSound: on => void (room.isHeard = on),
        countPictures: async () => undefined,
      }
    },
  })
  const drops: LiveDrop[] = []
  media.listenToDrops(drop => drops.push(drop))
  const left = () => [
    ...rooms.filter(each => each.isIn),
    ...tracks.filter(each => each.readyState === 'live'),
  ]
  return { media, world, rooms, drops, left, tracks }
}

const connection = { url: 'https://tavo.test', token: 't', replacing: false }

test('a host sends what they show, into one room after the other, and gives all of it back', async () => {
  const { media, rooms, left } = phone()
  await media.openCamera()
  expect(media.videos.host).toBeDefined()
  await media.publish(connection, () => true)
  await rest()
  expect(rooms.at(-1)!.sent).toEqual({ camera: true, microphone: true })
  await media.setMicrophone(false)
  await media.republish(connection, () => false)
  await rest()
  expect(rooms.map(each => each.isIn)).toEqual([false, true])
  expect(rooms.at(-1)!.sent).toEqual({ camera: true, microphone: false })
  await media.leave()
  await rest()
  expect(left()).toEqual([])
  expect(media.videos.host).toBeUndefined()
})

test('a host whose microphone is gone hears so, unless there is another one', async () => {
  const { media, world, rooms, drops, tracks } = phone()
  await media.publish(connection, () => true)
  const lose = async () => {
    tracks.findLast(each => each.kind === 'audio')!.lose()
    await rest()
    return [rooms[0]!.sent.microphone, ...drops]
  }
  expect(await lose()).toEqual([true])
  world.isRefused = true
  expect(await lose()).toEqual([false, 'microphone'])
})

test('a guest whose camera is gone hears so, and stays', async () => {
  const { media, world, rooms, drops, tracks } = phone()
  await media.watch(connection, 'nino')
  await media.goOnAir('tom', { camera: true, microphone: true })
  world.isRefused = true
  tracks.find(each => each.kind === 'video')!.lose()
  await rest()
  expect([media.videos.guests, rooms[0]!.sent, drops]).toEqual([
    {},
    { camera: false, microphone: true },
    ['camera'],
  ])
})

test('whoever may not send is not on air, and sees no picture of theirs that nobody else gets', async () => {
  const { media, world } = phone()
  await media.watch(connection, 'nino')
  await media.goOnAir('tom', { camera: false, microphone: true })
  world.letsSend = false
  await expect(media.setCamera(true)).rejects.toThrow('not here')
  expect(media.videos.guests).toEqual({})
  media.leaveAir()
  const failed = expect(media.goOnAir('tom', { camera: true, microphone: true })).rejects.toThrow('not here')
  await vi.advanceTimersByTimeAsync(20_000)
  await failed
})

test('a host who allows no microphone is seen all the same, and hears of it', async () => {
  const { media, world, rooms, drops } = phone()
  await media.openCamera()
  world.isRefused = true
  await media.publish(connection, () => true)
  expect([rooms[0]!.sent, drops]).toEqual([{ camera: true, microphone: false }, ['microphone']])
})

test('who watches sees the host by whichever phone, and the guests beside', async () => {
  const { media, world, rooms } = phone()
  media.setSound(false)
  await media.watch(connection, 'nino')
  expect(rooms[0]!.isHeard).toBe(false)
  world.others = [
    { id: 'nino:1', isAway: true, video: pictureOf('old') },
    { id: 'tom:3', isAway: false, video: pictureOf('tom') },
    { id: 'nino:2', isAway: false, video: pictureOf('new') },
  ]
  rooms[0]!.listener.changed()
  expect(media.videos).toEqual({ host: pictureOf('new'), guests: { tom: pictureOf('tom') } })
  rooms[0]!.listener.reconnecting()
  expect(media.videos.isStill).toBe(true)
  rooms[0]!.listener.reconnected()
  expect(media.videos).toEqual({ host: pictureOf('new'), guests: { tom: pictureOf('tom') } })
})

test.each<[string, (listener: RoomListener) => unknown, LiveDrop[]]>([
  ['a lost line', listener => listener.lost('UNKNOWN_REASON'), ['network']],
  ['a closed room', listener => listener.lost('ROOM_DELETED'), ['ended']],
  ['a line that is gone for too long', listener => listener.reconnecting(), ['network']],
  [
    'a line that comes back',
    async listener => {
      listener.reconnecting()
      await vi.advanceTimersByTimeAsync(15_000)
      listener.reconnected()
    },
    [],
  ],
])('tells of %s once', async (_, happens, expected) => {
  const { media, rooms, drops } = phone()
  await media.watch(connection, 'nino')
  await happens(rooms[0]!.listener)
  await vi.advanceTimersByTimeAsync(30_000)
  expect(drops).toEqual(expected)
})

test('what fails is one kind of failure, told to its caller alone, and leaves no room behind', async () => {
  const { media, world, drops, left } = phone()
  world.fails = true
  await expect(media.watch(connection, 'nino')).rejects.toThrow('no way in')
  world.isRefused = true
  await expect(media.openCamera()).rejects.toMatchObject({ name: 'LiveMediaException' })
  expect([drops, left()]).toEqual([[], []])
  await media.leave()
  await expect(media.watch(connection, 'nino')).rejects.toThrow('cancelled')
})

test('a host who leaves at any moment leaves nothing open', async () => {
  for (let steps = 0; steps < 60; steps++) {
    const { media, left } = phone()
    const publishing = media.publish(connection, () => true).catch(() => {})
    for (let i = 0; i < steps; i++) await Promise.resolve()
    await media.leave()
    await publishing
    await rest()
    expect(left(), `after ${steps} steps`).toEqual([])
  }
})
