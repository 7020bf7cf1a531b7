// What a call takes from the phone, and gives back, on a page of its own (pages/call_media.ts).
import type { Page } from '@playwright/test'
import { filming } from './fake_camera'
import { pageAddress } from './pages/builds'
import { startRooms } from './start_rooms'
import { test as base, expect } from './tavo'

const room = 'the call'

interface Talk {
  rooms: Awaited<ReturnType<typeof startRooms>>['rooms']
  open(): Promise<Page>
  /** Joins with camera and microphone; `closeAfter`: leaves again after so many milliseconds. */
  join(page: Page, member: string, closeAfter?: number): Promise<void>
}

const test = base.extend<{ talk: Talk }>({
  talk: async ({ context }, use) => {
    const { rooms, close } = await startRooms()
    await use({
      rooms,
      async open() {
        const page = await context.newPage()
        await page.goto(await pageAddress('call_media'))
        await page.waitForFunction(() => window.call)
        return page
      },
      join: (page, member, closeAfter) =>
        page.evaluate(
          async ([url, token, moment]) => {
            const media = await window.call.open()
            const joining = media
              .openDevices(true)
              .then(() => media.connect({ url, token, replacing: false }))
            if (moment === undefined) return joining
            await Promise.all([
              joining.catch(() => {}),
              new Promise(come => setTimeout(come, moment)).then(() => media.close()),
            ])
          },
          [rooms.url, rooms.token(room, member, ['camera', 'microphone']), closeAfter] as const,
        ),
    })
    await close()
  },
})
test.use(filming)

const nothing = { tracks: 0, connections: 0, intervals: 0, elements: 0, pictures: 0 }
const expectNothingLeft = (page: Page) =>
  expect.poll(() => page.evaluate(() => window.call.left())).toEqual(nothing)

/** Whether picture and sound of the other one arrive now. */
async function comes(page: Page) {
  const seen = () => page.evaluate(() => window.call.seen())
  const before = await seen()
  await page.waitForTimeout(400)
  const now = await seen()
  return { picture: now.frames > before.frames, sound: now.energy > before.energy + 0.01 }
}

test('two see and hear each other, over lost lines, and only while they want to', async ({ talk }) => {
  const [anna, boris] = [await talk.open(), await talk.open()]
  await talk.join(anna, 'anna:1')
  await talk.join(boris, 'boris:1')
  expect(await anna.evaluate(() => window.call.questions)).toBe(1)
  const both = { picture: true, sound: true }
  await expect.poll(() => comes(anna)).toEqual(both)
  await expect.poll(() => comes(boris)).toEqual(both)

  await anna.evaluate(() => window.call.media.setCamera(false))
  await expect.poll(() => comes(boris)).toEqual({ picture: false, sound: true })
  await anna.evaluate(() =>
    Promise.all([window.call.media.setMicrophone(false), window.call.media.setCamera(true)]),
  )
  await expect.poll(() => comes(boris)).toEqual({ picture: true, sound: false })
  await anna.evaluate(() =>
    Promise.all([window.call.media.setMicrophone(true), window.call.media.flipCamera()]),
  )
  await expect.poll(() => comes(boris)).toEqual(both)

  for (const graceMs of [30_000, 0]) {
    talk.rooms.graceMs = graceMs
    await anna.evaluate(() => window.call.events.splice(0))
    const pass = talk.rooms.passesTo(room).find(each => each.member === 'boris:1')!
    await boris.evaluate(() => window.call.events.splice(0))
    pass.cut(3000)
    await expect.poll(() => boris.evaluate(() => window.call.events)).toContain('reconnecting')
    // What is tapped meanwhile comes true when the line is back.
    await boris.evaluate(async () => {
      await window.call.media.setCamera(false)
      await window.call.media.setCamera(true)
    })
    await expect.poll(() => boris.evaluate(() => window.call.events)).toContain('reconnected')
    await expect
      .poll(() => anna.evaluate(() => window.call.events))
      .toEqual(expect.arrayContaining(['peerAway', 'peerBack']))
    await expect.poll(() => comes(anna)).toEqual(both)
    await expect.poll(() => comes(boris)).toEqual(both)
  }

  await anna.evaluate(() => window.call.media.close())
  await expectNothingLeft(anna)
  await expect.poll(() => boris.evaluate(() => window.call.events.at(-1))).toBe('peerAway')
  talk.rooms.deleteRoom(room)
  await expect.poll(() => boris.evaluate(() => window.call.events.at(-1))).toBe('lost')
  await boris.evaluate(() => window.call.media.close())
  await expectNothingLeft(boris)
})

test('a line that breaks as somebody begins to talk ends no call', async ({ talk }) => {
  const [anna, boris] = [await talk.open(), await talk.open()]
  await talk.join(boris, 'boris:1')
  await talk.join(anna, 'anna:1')
  talk.rooms
    .passesTo(room)
    .find(each => each.member === 'anna:1')!
    .cut(700)
  await expect.poll(() => comes(boris)).toEqual({ picture: true, sound: true })
  expect(await anna.evaluate(() => window.call.events)).not.toContain('lost')
})

test('a phone that was offline comes back, also when its first attempt fails', async ({ talk, context }) => {
  const page = await talk.open()
  await talk.join(page, 'anna:1')
  let attempts = 0
  await page.routeWebSocket(/rtc/, line => {
    if (attempts++ === 0) void line.close()
    else line.connectToServer()
  })
  const noticed = page.waitForEvent('requestfailed')
  await context.setOffline(true)
  await noticed
  // The client first asks this address whether there is a line, before it tries to come back.
  await page.route(`${talk.rooms.url}/`, route =>
    route.fulfill({ headers: { 'access-control-allow-origin': '*' } }),
  )
  await context.setOffline(false)
  await expect.poll(() => page.evaluate(() => window.call.events.at(-1))).toBe('reconnected')
  expect(attempts).toBeGreaterThan(1)
})

test('who comes from another device does not meet themselves', async ({ talk }) => {
  const [phone, tablet] = [await talk.open(), await talk.open()]
  await talk.join(phone, 'anna:1')
  await talk.join(tablet, 'anna:2')
  const isAlone = () => tablet.evaluate(() => !window.call.events.includes('peerBack'))
  expect(await isAlone()).toBe(true)
  await talk.join(await talk.open(), 'boris:1')
  await expect.poll(isAlone).toBe(false)
})

test('who hangs up while they still join leaves nothing behind, here or in the room', async ({ talk }) => {
  const page = await talk.open()
  for (let moment = 0; moment < 300; moment += 20) await talk.join(page, `anna:${moment}`, moment)
  await expectNothingLeft(page)
  await expect.poll(() => talk.rooms.passesTo(room).filter(each => each.participant)).toEqual([])
})
