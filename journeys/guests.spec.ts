import type { Page } from '@playwright/test'
import { filming } from './fake_camera'
import { middleOf, tapTwice } from './fingers'
import { holdBanners } from './held_banners'
import { begunStream, expectPicture, goLive, say, takeOnAir, watch } from './streams'
import { type Controls, expect, signIn, standsStill } from './tavo'
import { test } from './two_phones'

test.use(filming)

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })
/** What those who listen to the screen are told. */
const news = (page: Page, text: string) => page.getByRole('status').getByText(text, { exact: true })
const tileOf = (page: Page, name: string) =>
  page.locator('[data-place]').filter({ has: page.getByRole('button', { name, exact: true }) })

/** Tells, from the next page on, which cameras and microphones are open on this phone. */
async function noteDevices(page: Page): Promise<() => Promise<string[]>> {
  await page.addInitScript(() => {
    const tracks: MediaStreamTrack[] = []
    Object.assign(window, { tracks })
    const { getUserMedia } = MediaDevices.prototype
    MediaDevices.prototype.getUserMedia = async function (wishes) {
      const stream = await getUserMedia.call(this, wishes)
      tracks.push(...stream.getTracks())
      return stream
    }
  })
  return () =>
    page.evaluate(() => {
      const { tracks } = window as unknown as { tracks: MediaStreamTrack[] }
      return tracks.flatMap(({ readyState, kind }) => (readyState === 'live' ? kind : [])).sort()
    })
}

/** Tells, from the next page on, how many video elements were made on this phone. */
async function countPictures(page: Page): Promise<() => Promise<number>> {
  await page.addInitScript(() => {
    const { createElement } = Document.prototype
    Object.assign(window, { pictures: 0 })
    Document.prototype.createElement = function (this: Document, ...how: [string]) {
      if (how[0] === 'video') Object.assign(window, { pictures: Number(Reflect.get(window, 'pictures')) + 1 })
      return createElement.apply(this, how)
    } as typeof createElement
  })
  return () => page.evaluate(() => Reflect.get(window, 'pictures'))
}

async function eveningSongs(controls: Controls) {
  const { id } = await begunStream(controls)
  const asHost = (method: string, path: string, body?: object) =>
    controls.as('mira', method, `live/${id}/guests/${path}`, body)
  return { id, asHost }
}

/** Tom and Mira follow each other: her account is private, and only friends can be invited from anywhere. */
async function makeFriends(controls: Controls) {
  const [mira, tom] = [await controls.idOf('mira'), await controls.idOf('tom.hale')]
  await controls.as('mira', 'PUT', `follows/${tom}`)
  await controls.as('tom.hale', 'PUT', `follows/${mira}`)
  await controls.as('mira', 'POST', `follows/requests/${tom}/approve`)
}

test('a viewer asks to join, is seen and heard by the host, and goes back to watching', async ({
  page,
  toms,
  controls,
}) => {
  await signIn(page, controls)
  const picturesOfHost = await countPictures(page)
  await goLive(page)
  const openDevices = await noteDevices(toms)
  const picturesOfGuest = await countPictures(toms)
  await watch(toms)
  // The video for the phone's own small window comes late, and must not be counted below.
  await expect(toms.locator('video[inert]')).toHaveCount(1)
  const before = await picturesOfGuest()
  await button(toms, 'Ask to join').tap()
  // The host reads of it for some seconds only.
  await Promise.all([
    expect(page.getByText('Tom Hale asks to join')).toBeVisible(),
    toms.getByRole('button', { name: 'Camera and microphone' }).tap(),
  ])
  await expect(button(toms, 'Asked · cancel')).toBeSeen()
  // Whoever waits for the host is neither seen nor heard.
  await expect.poll(openDevices).toEqual([])
  await button(toms, 'Send a gift').tap()

  const { id, asHost } = await eveningSongs(controls)
  await controls.ask('POST', 'members', { username: 'anna', displayName: 'Anna' })
  const anna = await controls.idOf('anna')
  await controls.as('anna', 'PUT', `live/${id}/guests/ask`)
  await page.getByRole('button', { name: 'Guests' }).tap()
  await expect(page.getByText('Anna asks to join')).toBeHidden()
  // The second of two hasty taps does not take the next one on air.
  const devtools = await page.context().newCDPSession(page)
  const first = button(page, 'Take on air').first()
  await standsStill(first)
  await tapTwice(devtools, await middleOf(first), () => expect(button(page, 'Take off air')).toBeVisible())
  await expect(button(page, 'Take on air')).toBeVisible()
  await page.goBack()
  await expectPicture(tileOf(page, 'Take off air'))
  await expect.poll(openDevices).toEqual(['audio', 'video'])
  // Whoever listens to the screen hears of it over the gifts.
  await expect(news(toms, 'You are on air')).toBeAttached()
  await expect(news(page, 'Tom Hale is on air')).toBeAttached()
  await toms.goBack()

  await button(page, 'Mute Tom Hale’s microphone').tap()
  await expect(button(toms, 'The host muted your microphone')).toBeVisible()
  await expect.poll(openDevices).toEqual(['video'])
  await button(page, 'Unmute Tom Hale’s microphone').tap()
  await expect(toms.getByText('You can be heard again')).toBeVisible()
  await expect(button(toms, 'Turn off the mic')).toBeEnabled()
  // Who turns it off for themselves meanwhile is not heard when the host ends the mute.
  await button(page, 'Mute Tom Hale’s microphone').tap()
  await button(toms, 'The host muted your microphone').tap()
  await button(page, 'Unmute Tom Hale’s microphone').tap()
  await expect(button(page, 'Mute Tom Hale’s microphone')).toBeVisible()
  expect(await openDevices()).toEqual(['video'])
  await button(toms, 'Turn on the mic').tap()
  await expect.poll(openDevices).toEqual(['audio', 'video'])

  const annas = (at: Page) => at.getByRole('link', { name: 'Anna' })
  const atHost = await picturesOfHost()
  await asHost('POST', `asks/${anna}/accept`)
  for (const each of [page, toms]) await expect(annas(each)).toBeVisible()
  await asHost('DELETE', anna)
  for (const each of [page, toms]) await expect(annas(each)).toBeHidden()
  expect(await picturesOfHost()).toBe(atHost)

  // Leaving works also while somebody writes, when the other buttons give way.
  await toms.getByRole('textbox', { name: 'Say something…' }).tap()
  await expect(button(toms, 'Turn off the mic')).toBeHidden()
  await button(toms, 'Leave the air').tap()
  await button(toms, 'Leave the air').last().tap()
  await expect(button(toms, 'Leave the air')).toBeHidden()
  await toms.touchscreen.tap(195, 300)
  await expect(button(toms, 'Ask to join')).toBeSeen()
  await expect.poll(openDevices).toEqual([])
  await expect(button(page, 'Take off air')).toBeHidden()
  await expect(news(page, 'Tom Hale is no longer on air')).toBeAttached()
  // Only the guest's own picture is new: no other has begun anew.
  expect(await picturesOfGuest()).toBe(before + 1)
})

test('who reads on air that a line was refused can use every button at once', async ({ page, controls }) => {
  await signIn(page, controls)
  const streams = await controls.as('mira', 'GET', 'live')
  const { id, host } = streams.find((each: { guests: unknown[] }) => each.guests.length === 0)
  await page.goto(`/live/${id}`)
  await button(page, 'Ask to join').tap()
  await page.getByRole('button', { name: 'Camera and microphone' }).tap()
  await takeOnAir(controls, host.username, id, await controls.idOf('mira'))
  await expect(button(page, 'Flip camera')).toBeSeen()
  await page.evaluate(holdBanners, 3_000)
  const tooFast = { status: 409, body: { code: 'chat_too_fast' } }
  await controls.misbehave({ path: `/v1/live/${id}/chat`, method: 'POST', ...tooFast })
  await say(page, 'Good evening')
  await expect(news(page, 'Not sent: 1 message. Not so fast: one message a second')).toBeVisible()
  await expect(button(page, '❤️'), 'while they write').toBeSeen()
  await page.getByRole('textbox', { name: 'Say something…' }).blur()
  for (const name of ['Turn off the mic', 'Turn off camera', 'Flip camera', 'Leave the air', 'Send a gift'])
    await expect(button(page, name)).toBeSeen()

  // Nobody has to answer whether they want to leave once they are off air.
  await button(page, 'Leave the air').tap()
  await expect(page.getByRole('alertdialog')).toBeVisible()
  await controls.as(host.username, 'DELETE', `live/${id}/guests/${await controls.idOf('mira')}`)
  await expect(page.getByRole('alertdialog')).toHaveCount(0)
})

test('a tap for a guest who has just left takes no other one off air', async ({ page, controls }) => {
  await controls.ask('PUT', 'live', { seats: 3 })
  await controls.configure({ live: { heartbeatIntervalMs: 60_000 } })
  await signIn(page, controls)
  await goLive(page)
  const { id } = await eveningSongs(controls)
  for (const name of ['tom.hale', 'nino', 'kenji.mori']) {
    await controls.as(name, 'PUT', `live/${id}/guests/ask`)
    await takeOnAir(controls, 'mira', id, await controls.idOf(name))
  }
  await expect(button(page, 'Take off air')).toHaveCount(3)
  const place = await middleOf(button(page, 'Take off air').first())
  const found = page.evaluate(async ([x, y]) => {
    const isThere = () => document.querySelector('[aria-label="Mute Tom Hale’s microphone"]')
    while (isThere()) await new Promise(requestAnimationFrame)
    const under = document.elementFromPoint(x, y)?.closest('[aria-label="Take off air"]')
    return under && { takesTaps: !under.closest('[aria-disabled="true"]') }
  }, place)
  await controls.as('tom.hale', 'DELETE', `live/${id}/guests/${await controls.idOf('tom.hale')}`)
  expect(await found).toEqual({ takesTaps: false })
  await button(page, 'Take off air').first().tap()
  await expect(button(page, 'Take off air')).toHaveCount(1)
})

test('an invitation finds a friend elsewhere in the app, and a closed page gives the seat back', async ({
  page,
  toms,
  controls,
}) => {
  await makeFriends(controls)
  await signIn(page, controls)
  await goLive(page)
  const openDevices = await noteDevices(toms)
  await toms.goto('/profile')
  await button(page, 'Guests').tap()
  await page.getByRole('button', { name: 'Invite on air' }).tap()
  await page.getByRole('searchbox').fill('tom.hale')
  await expect(button(page, 'Invite')).toHaveCount(1)
  await button(page, 'Invite').tap()
  await expect(button(page, 'Withdraw')).toBeVisible()

  await toms.getByRole('link', { name: 'Мира Левина' }).tap()
  await expect(button(toms, 'Message')).toBeSeen()
  // The whole card of the invitation opens the stream.
  await toms.getByText('invites you on air').tap({ force: true })
  // Whoever is writing there sees no invitation, but hears it.
  const field = toms.getByRole('textbox', { name: 'Say something…' })
  await field.focus()
  await expect(news(toms, 'Мира Левина invites you on air')).toBeAttached()
  await expect(button(toms, 'Choose how to join')).toBeHidden()
  await field.blur()
  const join = async () => {
    // A message may lie over it for four seconds.
    await button(toms, 'Choose how to join').tap({ timeout: 9_000 })
    await toms.getByRole('button', { name: 'Voice only' }).tap()
  }
  // Who comes while all seats are taken is still invited.
  const isFull = { status: 409, body: { code: 'guests_full' }, times: 1 }
  const { id, asHost } = await eveningSongs(controls)
  await controls.misbehave({ path: `/v1/live/${id}/guests/invite/answer`, ...isFull })
  await join()
  await join()
  await expect(button(toms, 'Turn on camera')).toBeSeen()
  await expect.poll(openDevices).toEqual(['audio'])
  await expect(page.getByRole('dialog').getByText('On air', { exact: true })).toBeVisible()

  // The browser asks before it closes the page of somebody on air.
  const asked = toms.waitForEvent('dialog').then(dialog => dialog.accept())
  await Promise.all([asked, toms.reload()])
  await expect(button(page, 'Invite')).toBeVisible()
  await expect(button(toms, 'Ask to join')).toBeSeen()
  await expect.poll(openDevices).toEqual([])

  await asHost('PUT', 'closed', { closed: true })
  await button(toms, 'Ask to join').tap()
  await toms.getByRole('button', { name: 'Voice only' }).tap()
  await expect(toms.getByText("The host isn't taking guests right now")).toBeVisible()
  await expect(button(toms, 'Ask to join')).toBeHidden()
})

test('a guest keeps the seat over a lost line, and gives it back for a call and for another account', async ({
  page,
  toms,
  browser,
  controls,
}) => {
  // Nobody loses their seat while their phone says nothing.
  await controls.configure({ live: { heartbeatIntervalMs: 60_000 } })
  await signIn(page, controls)
  await goLive(page)
  const openDevices = await noteDevices(toms)
  await watch(toms)
  const { id } = await eveningSongs(controls)
  const memberId = await controls.idOf('tom.hale')
  const comeOnStage = async () => {
    await button(toms, 'Ask to join').tap()
    await toms.getByRole('button', { name: 'Camera and microphone' }).tap()
    await expect(button(toms, 'Asked · cancel')).toBeSeen()
    await takeOnAir(controls, 'mira', id, memberId)
    await expectPicture(tileOf(page, 'Take off air'))
  }
  const isGone = async () => {
    await expect(button(page, 'Take off air')).toBeHidden()
    await expect.poll(openDevices).toEqual([])
  }

  await comeOnStage()
  // Another device of the guest only watches, and takes nothing with it when it goes.
  const tablet = await (await browser.newContext()).newPage()
  await signIn(tablet, controls, 'tom.hale')
  await tablet.goto(`/live/${id}`)
  const themself = tablet.getByRole('link', { name: 'Tom Hale' })
  await expectPicture(tablet.locator('[data-place]').filter({ has: themself }))
  await expect(button(tablet, 'Ask to join')).toBeHidden()
  await tablet.context().close()

  await button(toms, 'Turn off camera').tap()
  await expect(button(toms, 'Turn on camera')).toBeSeen()
  await controls.ask('POST', 'rooms', { id, memberId, cutMs: 1500 })
  await toms.getByText('Reconnecting…').waitFor()
  await button(toms, 'Turn on camera').tap()
  await expect(toms.getByText('Reconnecting…')).toBeHidden()
  await expectPicture(tileOf(page, 'Take off air'))

  await controls.as('nino', 'POST', 'calls', { userId: memberId, kind: 'AUDIO', protocol: 'presence-v1' })
  await button(toms, 'Accept').tap()
  await expect(button(page, 'Take off air')).toBeHidden()
  await button(toms, 'End').tap()
  await isGone()

  await comeOnStage()
  await button(toms, 'Leave the air').press('Enter')
  await button(toms, 'Leave the air').last().press('Enter')
  await isGone()
  await expect(toms.locator(':focus'), 'the place of who uses keys outlives the buttons').toHaveCount(1)
  await comeOnStage()
  await button(toms, 'More').tap()
  await button(toms, 'Picture in picture').tap()
  await button(toms, 'Home').tap()
  await button(toms, 'Accounts').tap()
  await button(toms, 'Sign in to another account').tap()
  const question = toms.getByRole('alertdialog', { name: 'Leave the air?' })
  await question.getByRole('button', { name: 'Cancel' }).tap()
  await expectPicture(tileOf(page, 'Take off air'))
  await button(toms, 'Accounts').tap()
  await button(toms, 'Sign in to another account').tap()
  await question.getByRole('button', { name: 'Leave the air' }).tap()
  await isGone()
})
