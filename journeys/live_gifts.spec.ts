import { availableParallelism, loadavg } from 'node:os'
import type { Page } from '@playwright/test'
import { filming } from './fake_camera'
import { middleOf, tapTwice } from './fingers'
import { begunStream, goLive, watch } from './streams'
import { expect, signIn } from './tavo'
import { test } from './two_phones'

test.use(filming)

const button = (page: Page, name: string) => page.getByRole('button', { name })

test('a gift plays for host and viewer, and is paid, ranked and kept', async ({ page, annas, controls }) => {
  await signIn(page, controls)
  await goLive(page)
  await watch(annas)

  const both = [page, annas]
  const isTold = ['Crown. Sent by Anna Karenina', 'The stream is now featured by Stories'].flatMap(words =>
    both.map(each => expect(each.getByRole('status').getByText(words)).toBeVisible({ timeout: 60_000 })),
  )
  await button(annas, 'Send a gift').tap()
  const send = button(annas, 'Send for 2000 coins')
  await send.tap()
  await send.last().tap()
  await Promise.all(isTold)
  const standing = 'Level 1 · Live in Stories · 2,000 points'
  for (const each of both) await expect(button(each, standing)).toBeVisible()

  await button(annas, 'Send a gift').tap()
  await expect(annas.getByText('Balance — 500 coins')).toBeVisible()
  await button(page, 'Full ranking').tap()
  await expect(page.getByText('#1 Anna Karenina · 2000 points')).toBeVisible()
  const { id: streamId, host } = await begunStream(controls)
  await controls.ask('PUT', 'live', { announcedAfterMs: 8_000 })
  await controls.ask('POST', 'promotions', { streamId, level: 4 })
  const queued = page.getByText(/^Global push queued until \d\d:\d\d$/)
  await expect(queued).toBeVisible()
  const { items } = await controls.as('anna', 'GET', `users/${host.id}/gifts`)
  expect(items[0]).toMatchObject({ gift: { id: 'crown' }, sender: { username: 'anna' } })
  await expect(queued).toBeHidden()
})

test('coins leave once for each gift, whatever happens on the way', async ({ page, annas, controls }) => {
  await signIn(page, controls)
  await goLive(page)
  await watch(annas)
  const { id: streamId, host } = await begunStream(controls)
  const coins = async () => (await controls.as('anna', 'GET', 'users/me/wallet')).balance
  const isPlaying = async () => (await controls.as('anna', 'GET', `live/${streamId}/gifts`)).active !== null
  const choose = async (price: number) => {
    const send = button(annas, `Send for ${price} coins`)
    if (!(await send.isVisible())) await button(annas, 'Send a gift').tap()
    await send.tap()
    return annas.getByRole('alertdialog').locator(send)
  }

  // The gift is paid, but the phone has not heard so when its page is closed.
  await controls.misbehave({ path: `/v1/live/${streamId}/gifts/*`, method: 'PUT', drop: 'after', times: 99 })
  await (await choose(10)).tap()
  await expect.poll(coins).toBe(2490)
  await annas.reload()
  await controls.behave()
  await expect.poll(isPlaying).toBe(false)
  await watch(annas)
  await (await choose(10)).tap()
  await expect(button(annas, 'Send for 10 coins')).toBeHidden()
  expect(await coins()).toBe(2490)

  const eager = await choose(150)
  await tapTwice(await annas.context().newCDPSession(annas), await middleOf(eager), () => eager.isVisible())
  await expect.poll(coins).toBe(2340)
  await expect(button(annas, 'Send for 150 coins')).toBeHidden()
  // The service takes one gift at a time, however soon this phone asks.
  const body = { code: 'live_gift_busy' }
  await controls.misbehave({
    path: `/v1/live/${streamId}/gifts/*`,
    method: 'PUT',
    status: 409,
    times: 1,
    body,
  })
  await (await choose(50)).tap()
  await expect(annas.getByText('Wait for the current gift to finish')).toBeVisible()
  await expect.poll(isPlaying).toBe(false)
  await (await choose(50)).tap()
  await expect(button(annas, 'Send for 50 coins')).toBeHidden()

  const { own } = await controls.as('anna', 'GET', `live/${streamId}/gifts/ranking`)
  const { items } = await controls.as('anna', 'GET', `users/${host.id}/gifts`)
  const given = items.filter((each: { sender?: { username: string } }) => each.sender?.username === 'anna')
  expect(given.map((each: { gift: { id: string } }) => each.gift.id)).toEqual(['balloons', 'star', 'heart'])
  expect([2500 - (await coins()), own.points]).toEqual([210, 210])
})

type Drawn = [at: number, place: number, lateness: number]

/**
 * From the next page on: when each picture of a gift was drawn, where in the gift it belongs, and how late a bare timer
 * of the same page was just then, in milliseconds.
 */
async function noteGifts(page: Page) {
  await page.emulateMedia({ reducedMotion: 'no-preference' })
  await page.addInitScript(() => {
    const drawn: Drawn[] = []
    Object.assign(window, { drawn })
    let lateness = 0
    const tick = (due: number) => {
      // A picture that would come later is left out.
      lateness = Math.min(performance.now() - due, 150)
      setTimeout(tick, 40, performance.now() + 40)
    }
    tick(performance.now())
    const { drawImage } = CanvasRenderingContext2D.prototype
    CanvasRenderingContext2D.prototype.drawImage = function (...what: unknown[]) {
      const [image] = what
      if (image instanceof VideoFrame) drawn.push([Date.now(), image.timestamp / 1000, lateness])
      return Reflect.apply(drawImage, this, what)
    }
  })
  return () => page.evaluate(() => (window as unknown as { drawn: Drawn[] }).drawn)
}

test('all see a gift at the same moment, also on a slow phone, and who comes late', async ({
  page,
  browser,
  controls,
}) => {
  test.slow()
  const others = [await browser.newContext(), await browser.newContext()]
  const [slow, late] = [await others[0]!.newPage(), await others[1]!.newPage()]
  const phones = [page, slow, late]
  const drawn = await Promise.all(phones.map(noteGifts))
  for (const [i, name] of ['anna', 'boris', 'clara'].entries()) {
    await controls.ask('POST', 'members', { username: name })
    await signIn(phones[i]!, controls, name)
  }
  const streams: { id: string; title: string; viewers: number }[] = await controls.as('anna', 'GET', 'live')
  const { id: streamId, title } = streams.find(
    ({ title, viewers }) => viewers < 50 && streams.filter(each => each.title === title).length === 1,
  )!
  for (const each of [page, slow]) await watch(each, title)
  const devtools = await others[0]!.newCDPSession(slow)
  // On a busy machine every phone is slow already.
  const rate = Math.min(4, Math.max(1, (8 * availableParallelism()) / loadavg()[0]!))
  await devtools.send('Emulation.setCPUThrottlingRate', { rate })

  const give = () => controls.ask('POST', 'gifts', { streamId, giftId: 'crown' })
  const isPlaying = async () => (await controls.as('anna', 'GET', `live/${streamId}/gifts`)).active !== null
  /**
   * By phone: how late each picture was drawn, beyond the timer. Several gifts, since a busy machine shows too few pictures
   * of one.
   */
  const delays = phones.map((): number[] => [])
  await late.goto('/live')
  await expect(async () => {
    await expect.poll(isPlaying).toBe(false)
    const startedAt = Date.parse((await give()).active.startedAt)
    await late.getByRole('button', { name: title }).tap()
    await expect.poll(isPlaying).toBe(false)
    for (const [i, all] of (await Promise.all(drawn.map(each => each()))).entries())
      delays[i]!.push(
        ...all.flatMap(([at, place, lateness]) => (at > startedAt ? at - startedAt - place - lateness : [])),
      )
    await late.goBack()
    for (const each of delays) expect(each.length).toBeGreaterThan(4)
  }).toPass({ timeout: 180_000 })
  const usual = delays.map(each => each.sort((a, b) => a - b)[each.length >> 1]!)
  expect(Math.max(...usual) - Math.min(...usual)).toBeLessThan(250)
  for (const each of others) await each.close()
})
