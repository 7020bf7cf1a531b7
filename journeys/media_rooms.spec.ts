// The rooms of calls and streams, tried by the media client on a page of its own (pages/rooms.ts).
import { talks } from '../service/content/index'
import type { MediaRooms } from '../service/kit/media_rooms/media_rooms'
import type { Source } from '../service/kit/media_rooms/pass'
import { filming } from './fake_camera'
import { pageAddress } from './pages/builds'
import { startRooms } from './start_rooms'
import { test as base, expect } from './tavo'

interface Hall {
  rooms: MediaRooms
  join(member: string, sends?: Source[]): Promise<void>
  received(member: string): Promise<Awaited<ReturnType<Window['rooms']['received']>>>
  heard(member: string): Promise<string[]>
  /** Waits until picture and sound of the other one arrive. */
  seesAndHears(member: string, other: string): Promise<void>
}

const room = 'the room'

const test = base.extend<{ hall: Hall }>({
  hall: async ({ page }, use) => {
    const { rooms, close } = await startRooms()
    await page.goto(await pageAddress('rooms'))
    await page.waitForFunction(() => window.rooms)
    const received = (member: string) => page.evaluate(name => window.rooms.received(name), member)
    await use({
      rooms,
      received,
      heard: member => page.evaluate(name => window.rooms.heard(name), member),
      join: (member, sends = ['camera', 'microphone']) =>
        page.evaluate(([name, url, token]) => window.rooms.join(name, url, token), [
          member,
          rooms.url,
          rooms.token(room, member, sends),
        ] as const),
      async seesAndHears(member, other) {
        const before = await received(member)
        const of = (all: typeof before, source: Source) =>
          all[`${other} ${source}`] ?? { frames: 0, energy: 0 }
        await expect(async () => {
          const now = await received(member)
          expect(of(now, 'camera').frames).toBeGreaterThan(of(before, 'camera').frames + 5)
          expect(of(now, 'microphone').energy).toBeGreaterThan(of(before, 'microphone').energy)
        }).toPass()
      },
    })
    await close()
  },
})
test.use(filming)

const sendAll = (member: string) =>
  window.rooms.members.get(member)!.localParticipant.enableCameraAndMicrophone()

test('two see and hear each other, whatever each switches off and on', async ({ page, hall }) => {
  await hall.join('anna')
  await hall.join('boris')
  await page.evaluate(sendAll, 'anna')
  await hall.seesAndHears('boris', 'anna')
  await page.evaluate(sendAll, 'boris')
  await hall.seesAndHears('anna', 'boris')

  const switchCamera = (isOn: boolean) =>
    page.evaluate(on => window.rooms.members.get('anna')!.localParticipant.setCameraEnabled(on), isOn)
  await switchCamera(false)
  await expect.poll(async () => (await hall.received('boris'))['anna camera']!.isMuted).toBe(true)
  await switchCamera(true)
  await hall.seesAndHears('boris', 'anna')

  const sections = () => page.evaluate(() => window.rooms.sectionsOf('boris'))
  const count = await sections()
  for (let round = 0; round < 3; round++) {
    await page.evaluate(async () => {
      const { localParticipant } = window.rooms.members.get('anna')!
      const tracks = [...localParticipant.trackPublications.values()].map(each => each.track!)
      await localParticipant.unpublishTracks(tracks)
    })
    await expect.poll(() => hall.received('boris')).toEqual({})
    await page.evaluate(sendAll, 'anna')
    await hall.seesAndHears('boris', 'anna')
    expect(await sections()).toBe(count)
  }

  await page.evaluate(() => window.rooms.members.get('anna')!.disconnect())
  await expect.poll(() => hall.heard('boris')).toEqual(['anna left'])
})

test('a picture comes in the size that is asked for', async ({ page, hall }) => {
  await hall.join('anna')
  await hall.join('boris', [])
  await page.evaluate(sendAll, 'anna')
  await hall.seesAndHears('boris', 'anna')
  const sizes = { HIGH: 1280, LOW: 320, MEDIUM: 640 }
  for (const [quality, width] of Object.entries(sizes)) {
    await page.evaluate(wanted => window.rooms.choose('boris', wanted), quality as keyof typeof sizes)
    await expect.poll(async () => (await hall.received('boris'))['anna camera']!.width).toBe(width)
  }
})

test('a recording speaks for who has no phone', async ({ hall }) => {
  const { rooms } = hall
  await hall.join('anna', [])
  const { pathname } = new URL(`../service/content/${talks[0]!.file}`, import.meta.url)
  await rooms.perform(rooms.token(room, 'nino', []), pathname, ['camera', 'microphone'])
  await hall.seesAndHears('anna', 'nino')
})

test('a bad line is endured, and a lost one comes back by itself', async ({ page, hall }) => {
  const { rooms } = hall
  await hall.join('anna')
  await hall.join('boris')
  await page.evaluate(sendAll, 'anna')
  await page.evaluate(sendAll, 'boris')
  await hall.seesAndHears('boris', 'anna')
  for (const pass of rooms.passesTo(room)) pass.loss = 0.05
  await hall.seesAndHears('boris', 'anna')
  for (const pass of rooms.passesTo(room)) pass.loss = 0

  for (const graceMs of [30_000, 0]) {
    rooms.graceMs = graceMs
    rooms
      .passesTo(room)
      .find(each => each.member === 'boris')!
      .cut(2000)
    await expect.poll(() => hall.heard('boris')).toContain('reconnected')
    await hall.seesAndHears('boris', 'anna')
    await hall.seesAndHears('anna', 'boris')
    await page.evaluate(() => window.rooms.heard('boris').splice(0))
  }
})

test('everybody sends what they may, as long as they may', async ({ page, hall }) => {
  const { rooms } = hall
  const send = () =>
    page.evaluate(async () => {
      const { localParticipant } = window.rooms.members.get('boris')!
      await localParticipant.setMicrophoneEnabled(true)
      await localParticipant.setCameraEnabled(true)
    })
  const sent = () =>
    rooms
      .published(room)
      .filter(each => each.member === 'boris')
      .map(each => each.source)
  const may = (sources: Source[]) =>
    expect
      .poll(() =>
        page.evaluate(
          () => window.rooms.members.get('boris')!.localParticipant.permissions!.canPublishSources.length,
        ),
      )
      .toBe(sources.length)
  await hall.join('anna')
  await hall.join('boris', [])
  await expect(send()).rejects.toThrow('insufficient permissions')
  for (const sources of [['microphone'], ['microphone', 'camera']] satisfies Source[][]) {
    rooms.setGrant(room, 'boris', sources)
    await may(sources)
    await send().catch(() => {})
    await expect.poll(sent).toEqual(sources)
  }
  await hall.seesAndHears('anna', 'boris')
  rooms.setGrant(room, 'boris', ['camera'])
  await expect.poll(async () => Object.keys(await hall.received('anna'))).toEqual(['boris camera'])

  const [removed, deleted] = ['disconnected 4', 'disconnected 5']
  rooms.remove(room, 'boris')
  await expect.poll(() => hall.heard('boris')).toEqual([removed])
  rooms.deleteRoom(room)
  await expect.poll(() => hall.heard('anna')).toEqual(['boris left', deleted])
})
