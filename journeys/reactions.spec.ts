import type { Page } from '@playwright/test'
import { filming } from './fake_camera'
import { middleOf, pressTogether, tapTwice } from './fingers'
import { goLive, watch } from './streams'
import { expect, signIn } from './tavo'
import { test } from './two_phones'

test.use(filming)

/** Taps as fast as the browser takes it. No finger rests, however long a busy machine takes from one event to the next. */
async function drum(page: Page, name: string, taps: number) {
  const [x, y] = await middleOf(page.getByRole('button', { name }))
  const devtools = await page.context().newCDPSession(page)
  const start = Date.now() / 1000
  const put = (type: 'touchStart' | 'touchEnd', tap: number, touchPoints: { x: number; y: number }[]) =>
    devtools.send('Input.dispatchTouchEvent', { type, touchPoints, timestamp: start + tap / 100 })
  await pressTogether(devtools, taps - 1)
  const all = Array.from({ length: taps }, (_, i) => [
    put('touchStart', i, [{ x, y }]),
    put('touchEnd', i, []),
  ])
  await Promise.all(all.flat())
}

/** Whether anything is drawn over the picture: more cannot be read there. */
const isAnythingFlying = (page: Page) =>
  page.locator('canvas[data-host]').evaluate((canvas: HTMLCanvasElement) => {
    const { data } = canvas.getContext('2d')!.getImageData(0, 0, canvas.width, canvas.height)
    return data.some(each => each > 0)
  })

test('an eager thumb loses no tap, and all see what it sends', async ({ page, toms, controls }) => {
  await signIn(page, controls)
  await goLive(page)
  await watch(toms)
  expect(await isAnythingFlying(page)).toBe(false)
  await drum(toms, 'React ❤️. Hold to choose', 30)
  await expect.poll(() => isAnythingFlying(page)).toBe(true)
  await expect.poll(() => isAnythingFlying(page)).toBe(false)

  const [x, y] = await middleOf(toms.getByRole('button', { name: 'React ❤️' }))
  const devtools = await toms.context().newCDPSession(toms)
  await devtools.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints: [{ x, y }] })
  const palette = toms.getByRole('dialog', { name: 'Choose a reaction' })
  await expect(palette.getByRole('button')).toHaveCount(6)
  await devtools.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] })
  await palette.getByRole('button', { name: 'Applause' }).tap()
  await expect.poll(() => isAnythingFlying(page)).toBe(true)
  await page.getByRole('button', { name: 'Viewers: 1' }).tap()
  await expect(page.getByRole('dialog')).toContainText(/Tom Hale.*31 reactions/s)

  const { userId } = await controls.ask('POST', 'logins', { username: 'tom.hale' })
  const accept = toms.getByRole('button', { name: 'Accept' })
  // Fast taps do not answer a call that appears under the thumb.
  await tapTwice(devtools, [x - 20, y], async () => {
    await controls.as('nino', 'POST', 'calls', { userId, kind: 'AUDIO', protocol: 'presence-v1' })
    await expect(accept).toBeVisible()
  })
  await toms.getByRole('button', { name: 'Decline' }).tap()

  await toms.reload()
  await toms.getByRole('button', { name: 'React 👏. Hold to choose' }).waitFor()
})
