import type { Locator, Page } from '@playwright/test'
import { filming } from './fake_camera'
import { see } from './fake_shade'
import { expectPicture } from './streams'
import { expect, signIn } from './tavo'
import { test } from './two_phones'

test.use(filming)

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })
const status = (page: Page, text: string) => page.getByRole('status').getByText(text, { exact: true })
const tile = (page: Page) => page.getByRole('region', { name: 'Tom Hale' })

async function openChat(page: Page) {
  await page.goto('/chats')
  await button(page, 'Calls').waitFor()
  await page.getByRole('button', { name: 'Tom Hale' }).tap()
  await page.getByRole('textbox', { name: 'Message…' }).waitFor()
}

/** The lower right corner of the small window, in whole pixels. */
async function cornerOf(tile: Locator) {
  const { x, y, width, height } = (await tile.boundingBox())!
  return [x + width, y + height].map(Math.round)
}

/** Drags the small window by its middle, as a finger does. */
async function drag(page: Page, x: number, y: number) {
  const { x: left, y: top, width, height } = (await tile(page).boundingBox())!
  await page.mouse.move(left + width / 2, top + height / 2)
  await page.mouse.down()
  await page.mouse.move(x, y, { steps: 4 })
  await page.mouse.up()
}

/** Notes what the app offers to the phone's media controls, and which windows and sounds it opens. */
const watchPhone = (page: Page) =>
  page.addInitScript(() => {
    window.offered = new Map()
    window.floating = []
    window.sounds = []
    const { setActionHandler } = MediaSession.prototype
    MediaSession.prototype.setActionHandler = function (action, handler) {
      setActionHandler.call(this, action, handler)
      if (handler) window.offered.set(action, handler as () => void)
      else window.offered.delete(action)
    }
    HTMLVideoElement.prototype.requestPictureInPicture = async function () {
      window.floating.push(this.videoWidth > 0)
      this.dispatchEvent(new Event('enterpictureinpicture'))
      return {} as PictureInPictureWindow
    }
    const create = document.createElement
    document.createElement = function (this: Document, ...what: [string]) {
      const element = create.apply(this, what)
      if (element instanceof HTMLAudioElement) window.sounds.push(element)
      return element
    } as typeof create
  })

const offered = (page: Page) => page.evaluate(() => [...window.offered.keys()].sort())
const press = (page: Page, action: string) => page.evaluate(name => window.offered.get(name)!(), action)

test('a call lies where the member has put it, over whatever they open, until it is over', async ({
  page,
  toms,
  controls,
}) => {
  let isLineOpen = true
  await page.routeWebSocket(/rtc/, line => void (isLineOpen && line.connectToServer()))
  await signIn(page, controls)
  await openChat(page)
  await button(page, 'Voice call').tap()
  // A screen reader says who is calling.
  await expect(status(toms, 'Мира Левина: Incoming voice call')).toBeAttached()
  await button(toms, 'Accept').tap()
  await button(page, 'Minimize').tap()

  // The small window stays within the screen, and is in the same corner after a look at the whole call.
  await drag(page, 2_000, 2_000)
  const { width, height } = page.viewportSize()!
  const corner = [width - 8, height - 12]
  expect(await cornerOf(tile(page))).toEqual(corner)
  await button(page, 'Expand').tap()
  await expect(button(page, 'Mic')).toBeSeen()
  // Back does not leave a call that goes on.
  await page.goBack()
  await expect(button(page, 'Mic')).toBeSeen()
  await button(page, 'Minimize').tap()
  expect(await cornerOf(tile(page))).toEqual(corner)
  await drag(page, 0, 0)

  await button(page, 'Back').tap()
  await expect(button(page, 'Calls')).toBeSeen()
  await expect(tile(page).getByText(/^0:\d\d$/)).toBeVisible()
  await button(toms, 'End').tap()
  await expect(status(page, 'Call ended')).toBeVisible()
  await expect(tile(page)).toBeHidden()

  // An entry in the chat or in the list of calls begins a new one. Back gives up a call that still begins.
  isLineOpen = false
  await page.getByRole('button', { name: 'Tom Hale' }).tap()
  await button(page, 'Outgoing call').last().tap()
  await expect(status(toms, 'Incoming voice call')).toBeVisible()
  await page.goBack()
  await expect(status(page, 'Call cancelled')).toBeVisible()
  await expect(status(toms, 'Missed call')).toBeVisible()
  isLineOpen = true
  await expect(button(page, 'Voice call')).toBeSeen()
  await button(page, 'Back').tap()
  await button(page, 'Calls').tap()
  await expect(page.getByRole('listitem').first()).toContainText('Cancelled call')
  await page.getByRole('listitem').first().getByRole('button', { name: 'Call', exact: true }).tap()
  await button(toms, 'Decline').tap()
  await expect(status(page, 'Call declined')).toBeVisible()
})

test('the phone shows a video call outside of the app, unless the member wants no small window', async ({
  page,
  toms,
  controls,
}) => {
  await watchPhone(page)
  await signIn(page, controls)
  await openChat(page)
  await button(page, 'Video call').tap()
  await button(toms, 'Accept').tap()
  await expect
    .poll(() => offered(page))
    .toEqual(['enterpictureinpicture', 'hangup', 'togglecamera', 'togglemicrophone'])
  await expect(async () => {
    await press(page, 'enterpictureinpicture')
    expect(await page.evaluate(() => window.floating.at(-1))).toBe(true)
  }).toPass()
  await press(page, 'togglemicrophone')
  await expect(button(page, 'Mic')).toHaveAttribute('aria-pressed', 'false')

  await button(page, 'Minimize').tap()
  await button(page, 'Back').tap()
  await expect(button(page, 'Calls')).toBeSeen()
  await button(page, 'Back').tap()
  for (const each of ['Profile', 'Menu', 'Settings']) await button(page, each).tap()
  await page.getByRole('switch', { name: 'Picture in picture' }).tap()
  await expect(button(page, 'Mic')).toBeSeen()
  await expect(button(page, 'Minimize')).toBeHidden()
  await expect.poll(() => offered(page)).toEqual(['hangup', 'togglemicrophone'])
  await press(page, 'hangup')
  await expect(status(toms, 'Call ended')).toBeVisible()
  await expect.poll(() => offered(page)).toEqual([])
})

test('a stream is heard while it is seen, in the app or outside', async ({ page, controls }) => {
  await watchPhone(page)
  await signIn(page, controls)
  const [{ id }] = await controls.as('mira', 'GET', 'live')
  await page.goto(`/live/${id}`)
  await expectPicture(page)
  await expect.poll(() => offered(page)).toEqual(['enterpictureinpicture', 'hangup'])
  const isHeard = () => page.evaluate(() => window.sounds.some(each => !each.muted))
  await expect.poll(isHeard).toBe(true)
  await see(page, 'hidden')
  await expect.poll(isHeard).toBe(false)
  await see(page, 'visible')
  await press(page, 'enterpictureinpicture')
  await see(page, 'hidden')
  await expect.poll(isHeard).toBe(true)
  await press(page, 'hangup')
  await see(page, 'visible')
  await expect(page.getByText('Playback stopped')).toBeVisible()
  await button(page, 'Try again').tap()
  await expectPicture(page)
})

declare global {
  interface Window {
    offered: Map<string, () => void>
    floating: boolean[]
    sounds: HTMLAudioElement[]
  }
}
