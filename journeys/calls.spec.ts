import type { Page } from '@playwright/test'
import { filming } from './fake_camera'
import { FakeShade, hearsPushes, see } from './fake_shade'
import { holdBanners } from './held_banners'
import { type Controls, expect, seenUntil, signIn } from './tavo'
import { test } from './two_phones'

test.use(filming)

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })
const status = (page: Page, text: string) => page.getByRole('status').getByText(text, { exact: true })

/** How long both have talked. */
const clock = (page: Page) => page.getByText(/^0:\d\d$/).last()

async function openChat(page: Page, name: string) {
  await page.goto('/chats')
  await page.getByRole('button', { name }).tap()
  await page.getByRole('textbox', { name: 'Message…' }).waitFor()
}

/** Waits until so many pictures move on the screen. */
async function expectPictures(page: Page, count: number) {
  const times = () =>
    page
      .locator('video:not([inert])')
      .evaluateAll(all => all.map(each => (each as HTMLVideoElement).currentTime))
  await expect(async () => {
    const before = await times()
    await page.evaluate(() => new Promise(resolve => setTimeout(resolve, 200)))
    const moving = (await times()).filter((each, i) => each > (before[i] ?? 0))
    expect(moving).toHaveLength(count)
  }).toPass()
}

test('a voice call, from the first ring to its line in both histories', async ({ page, toms, controls }) => {
  await signIn(page, controls)
  await openChat(page, 'Tom Hale')
  await openChat(toms, 'Мира Левина')
  await button(page, 'Voice call').tap()
  await expect(status(page, 'Calling…')).toBeVisible()
  await expect(status(toms, 'Incoming voice call')).toBeVisible()
  await expect(button(toms, 'Accept')).toBeEnabled()
  await button(toms, 'Accept').press('Enter')
  for (const each of [page, toms]) await expect(clock(each)).toBeVisible()
  await expect(status(page, 'Tom Hale: on the line')).toBeAttached()
  await expect(toms.locator(':focus'), 'the place of who uses keys outlives the button').toHaveCount(1)
  await button(page, 'Mic').tap()
  await expect(button(page, 'Mic')).toHaveAttribute('aria-pressed', 'false')
  await button(page, 'Minimize').tap()
  await expect(button(page, 'Turn on the mic')).toBeVisible()
  await expect(button(page, 'Turn on camera')).toBeHidden()

  await button(toms, 'End').tap()
  await expect(page.getByRole('listitem').last()).toContainText('Outgoing call')
  await expect(toms.getByRole('listitem').last()).toContainText('Incoming call')
  await expect(toms.getByRole('status').filter({ hasText: 'Incoming' }), 'nobody calls now').toHaveCount(0)
  for (const [phone, peer, title] of [
    [page, 'Tom Hale', 'Outgoing call'],
    [toms, 'Мира Левина', 'Incoming call'],
  ] as const) {
    await phone.goto('/calls')
    const row = phone.getByRole('listitem').first()
    await expect(row).toContainText(peer)
    await expect(row).toContainText(title)
  }
})

test('Back gives up a call as long as nobody has answered it', async ({ page, toms, controls }) => {
  await signIn(page, controls)
  await openChat(page, 'Tom Hale')
  await button(page, 'Voice call').tap()
  await expect(status(toms, 'Incoming voice call')).toBeVisible()
  // By now, the phone of the caller has joined the room.
  await button(page, 'Mic').waitFor()
  await page.goBack()
  await expect(page.getByRole('listitem').last()).toContainText('Cancelled call')
  await expect(button(toms, 'Accept')).toBeHidden()

  await expect(button(page, 'Voice call')).toBeEnabled()
  await button(page, 'Voice call').tap()
  await button(toms, 'Accept').tap()
  await expect(clock(page)).toBeVisible()
  await page.goBack()
  await expect(button(page, 'End')).toBeSeen()
})

test('who reads in a call that their camera is refused can hang up at once', async ({
  page,
  toms,
  controls,
}) => {
  await signIn(page, controls)
  await openChat(page, 'Tom Hale')
  await button(page, 'Video call').tap()
  await button(toms, 'Accept').tap()
  await expect(clock(page)).toBeVisible()
  await button(page, 'Camera').tap()
  await expect(button(page, 'Camera')).toHaveAttribute('aria-pressed', 'false')
  await page.evaluate(holdBanners, 3_000)
  await page.evaluate(() => {
    MediaDevices.prototype.getUserMedia = async () => {
      throw new DOMException('', 'NotAllowedError')
    }
  })
  await button(page, 'Camera').tap()
  await expect(page.getByRole('status').getByText('allow camera access')).toBeVisible()
  for (const name of ['Mic', 'Camera', 'End']) await expect(button(page, name)).toBeSeen()
})

test('a video call goes on in the small window while the member reads a chat', async ({
  page,
  toms,
  controls,
}) => {
  await signIn(page, controls)
  await openChat(page, 'Tom Hale')
  await button(page, 'Video call').tap()
  await button(toms, 'Accept').tap()
  for (const each of [page, toms]) await expectPictures(each, 2)
  await button(toms, 'Camera').tap()
  await expectPictures(page, 1)
  await button(toms, 'Camera').tap()
  await expectPictures(page, 2)

  await button(page, 'Minimize').tap()
  const tile = page.getByRole('region', { name: 'Tom Hale' })
  await expect(tile).toBeVisible()
  await page.getByRole('textbox', { name: 'Message…' }).fill('You look well')
  await button(page, 'Send').tap()
  await expectPictures(page, 1)
  await button(page, 'Back').tap()
  await button(page, 'Back').tap()
  await button(page, 'Accounts').tap()
  await button(page, 'Sign in to another account').tap()
  const question = page.getByRole('alertdialog', { name: 'End the call?' })
  await question.getByRole('button', { name: 'Cancel' }).tap()
  await tile.getByRole('button', { name: 'Expand' }).tap()
  await expectPictures(page, 2)
  await button(page, 'Minimize').tap()
  for (const each of ['Profile', 'Menu', 'Settings', 'Sign out']) await button(page, each).tap()
  await page.getByRole('alertdialog').getByRole('button', { name: 'Sign out' }).tap()
  await question.waitFor()
  await button(toms, 'End').tap()
  // There is nothing left to ask about.
  await expect(question).toBeHidden()
  await expect(button(page, 'Sign out')).toBeVisible()
  for (const each of [page, toms]) await expect(button(each, 'End')).toBeHidden()
})

test('a face stays until its picture comes, and who is hung up on reads nothing but that', async ({
  page,
  toms,
  controls,
}) => {
  await signIn(page, controls)
  await openChat(toms, 'Мира Левина')
  await button(toms, 'Video call').tap()
  await button(page, 'Accept').waitFor()
  await controls.takeTime()
  // On a slow machine, the picture may come so late that the camera counts as off.
  await page.evaluate(holdBanners, 1_900)
  const accepted = seenUntil(page, 'picture', () => {
    const large = Array.from(document.querySelectorAll('video')).find(
      each => each.srcObject && each.clientWidth === innerWidth,
    )
    if (large && large.readyState >= large.HAVE_CURRENT_DATA) return 'picture'
    if (document.body.textContent.includes('Camera off')) return 'camera off'
    // Over a picture, the name stands at the side.
    const isInMiddle = (each: Element) => {
      const { left, right } = each.getBoundingClientRect()
      return Math.abs(left + right - innerWidth) < 2
    }
    const names = Array.from(document.querySelectorAll('h1')).filter(each => each.textContent === 'Tom Hale')
    return names.some(isInMiddle) ? 'face' : 'nothing'
  })
  await button(page, 'Accept').tap()
  expect(await accepted).toEqual(['face', 'picture'])
  await page.evaluate(() => window.letBannersGo())

  const ended = seenUntil(
    page,
    'Call ended',
    () => document.body.textContent.match(/Reconnecting…|Camera off|Call ended/)?.[0] ?? 'they talk',
  )
  await button(toms, 'End').tap()
  expect(await ended).toEqual(['they talk', 'Call ended'])
})

test('who accepts refuses nobody, though the code of calls does not come', async ({
  page,
  toms,
  controls,
}) => {
  await signIn(page, controls)
  await openChat(toms, 'Мира Левина')
  const missing = /\/assets\/media_room-/
  await page.route(missing, route => route.abort())
  await button(toms, 'Voice call').tap()
  await button(page, 'Accept').tap()
  await page.getByText("Can't reach the server").waitFor()
  await page.unroute(missing)
  await button(page, 'Accept').tap()
  for (const each of [page, toms]) await expect(clock(each)).toBeVisible()
})

test('a line that is bad, gone and back, and gone for good', async ({ page, toms, controls }) => {
  await controls.configure({ calls: { heartbeatIntervalMs: 4000 } })
  await signIn(page, controls)
  await toms.reload()
  await openChat(page, 'Tom Hale')
  await button(page, 'Video call').tap()
  await button(toms, 'Accept').tap()
  await expectPictures(toms, 2)
  const { items } = await controls.as('mira', 'GET', 'calls')
  const disturb = (how: object) =>
    controls.ask('POST', 'rooms', { id: items[0].id, memberId: items[0].callee.id, ...how })
  await disturb({ loss: 0.05 })
  await expectPictures(page, 2)
  await disturb({ loss: 0, cutMs: 1500 })
  await status(toms, 'Reconnecting…').waitFor()
  await expect(status(toms, 'Reconnecting…')).toBeHidden()
  for (const each of [page, toms]) await expectPictures(each, 2)

  await disturb({ cutMs: 60_000 })
  // It stays for two seconds only, and `expect` looks too seldom on a busy machine.
  await Promise.all([page, toms].map(each => status(each, 'Connection lost').waitFor()))
  await expect(page.getByRole('listitem').last()).toContainText('Outgoing video call')
})

test.describe(() => {
  test.use({ serviceWorkers: 'allow' })

  /** Brings all pushes to the phone, as a push server would. */
  async function deliver(controls: Controls, shade: FakeShade) {
    await expect.poll(async () => (await controls.ask('GET', 'pushes')).length).toBeGreaterThan(0)
    for (const { data } of await controls.ask('GET', 'pushes')) await shade.push(data)
    await controls.ask('DELETE', 'pushes')
  }

  test('a call reaches a closed app', async ({ page, toms, context, controls }) => {
    const shade = await FakeShade.of(context)
    await signIn(page, controls)
    await hearsPushes(page, controls)
    await page.close()

    await openChat(toms, 'Мира Левина')
    await button(toms, 'Voice call').tap()
    await deliver(controls, shade)
    await expect.poll(shade.notes).toEqual(['Tom Hale: Incoming voice call'])
    await shade.tap('Tom Hale', 'decline')
    await expect(status(toms, 'Call declined')).toBeVisible()
    await expect(status(toms, 'Call declined')).toBeHidden()

    await controls.ask('DELETE', 'pushes')
    await button(toms, 'Voice call').tap()
    await deliver(controls, shade)
    await shade.tap('Tom Hale', 'answer')
    const again = await context.newPage()
    await again.goto('/')
    for (const each of [again, toms]) await expect(clock(each)).toBeVisible()
  })

  test('a call after a refused one rings by a notification as soon as the app is left', async ({
    page,
    toms,
    context,
    controls,
  }) => {
    const shade = await FakeShade.of(context)
    await signIn(page, controls)
    await hearsPushes(page, controls)
    await openChat(toms, 'Мира Левина')
    await button(toms, 'Voice call').tap()
    await button(page, 'Decline').tap()
    await expect(status(toms, 'Call declined')).toBeHidden()

    // In front, the caller has to wait a moment. The app has asked for calls once it has taken the push.
    const looks = async () => (await controls.requests('/v1/calls/ringing')).length
    const before = await looks()
    await button(toms, 'Voice call').tap()
    await expect.poll(looks).toBeGreaterThan(before)
    await see(page, 'hidden')
    await expect.poll(shade.notes).toEqual(['Tom Hale: Incoming voice call'])

    await shade.tap('Tom Hale')
    await see(page, 'visible')
    await expect(button(page, 'Accept')).toBeVisible()
    expect(await shade.notes()).toEqual([])
    await page.close()
    await expect.poll(shade.notes).toEqual(['Tom Hale: Incoming voice call'])
  })

  test('who accepts without a line and leaves the app is rung for by a notification', async ({
    page,
    toms,
    context,
    controls,
  }) => {
    const shade = await FakeShade.of(context)
    await signIn(page, controls)
    await hearsPushes(page, controls)
    await openChat(toms, 'Мира Левина')
    await button(toms, 'Voice call').tap()
    await button(page, 'Accept').waitFor()
    await deliver(controls, shade)
    await context.setOffline(true)
    await button(page, 'Accept').tap()
    await page.getByText("Can't reach the server").waitFor()
    await see(page, 'hidden')
    await expect.poll(shade.notes).toEqual(['Tom Hale: Incoming voice call'])

    await context.setOffline(false)
    await see(page, 'visible')
    await button(page, 'Accept').waitFor()
    await expect.poll(shade.notes).toEqual([])
    await page.close()
    await expect.poll(shade.notes).toEqual(['Tom Hale: Incoming voice call'])
  })
})
