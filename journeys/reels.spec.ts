import type { CDPSession, Page } from '@playwright/test'
import { pressTogether } from './fingers'
import { expect, signIn, test } from './tavo'

/** Throws the reels one further, as a thumb does: its speed counts, however slow the machine is. */
async function swipe(devtools: CDPSession, { up = true } = {}) {
  const start = Date.now() / 1000
  const [from, step] = up ? [560, -45] : [260, 45]
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', i: number) =>
    devtools.send('Input.dispatchTouchEvent', {
      type,
      touchPoints: type === 'touchEnd' ? [] : [{ x: 180, y: from + i * step }],
      timestamp: start + i * 0.012,
    })
  await touch('touchStart', 0)
  for (let i = 1; i <= 6; i++) await touch('touchMove', i)
  await touch('touchEnd', 6.5)
}

/** The reel on the screen: its neighbours are out of reach. */
const reel = (page: Page) => page.locator('[data-snaps] > div > :not([inert])').getByRole('article')
const playing = (page: Page) =>
  page.waitForFunction(() => {
    const [video] = document.querySelectorAll('[data-snaps] :not([inert]) > article video')
    return video instanceof HTMLVideoElement && !video.paused && video.currentTime > 0
  })
/** Where the reels have come to rest. Until then there is no place: the browser ends its throw in any case. */
const place = (page: Page) =>
  page.evaluate(() => {
    const list = [...document.querySelectorAll('[data-snaps]')].at(-1)!
    const { height } = list.getBoundingClientRect()
    const current = list.querySelector<HTMLElement>(':scope > div > :not([inert])')!
    return Math.abs(current.offsetTop - list.scrollTop) < 1 ? Math.round(list.scrollTop / height) : undefined
  })

test('who signs in lands on reels: each swipe leads one further, and what does not interest makes room', async ({
  page,
  controls,
}) => {
  await controls.misbehave({ path: '/v1/feed/reels', delayMs: 800 })
  await signIn(page, controls)
  await playing(page)
  const devtools = await page.context().newCDPSession(page)
  const count = () => page.evaluate(() => document.querySelectorAll('*').length)
  await swipe(devtools)
  await expect.poll(() => place(page)).toBe(1)
  await playing(page)
  const elements = await count()
  // Whoever scrolls on before the phone has drawn the reel between gets there, too.
  await page.evaluate(() => {
    const box = [...document.querySelectorAll('[data-snaps]')].at(-1)!
    const goTo = (place: number) => {
      box.scrollTop = place * box.getBoundingClientRect().height
    }
    box.addEventListener('scrollend', () => goTo(3), { once: true })
    goTo(2)
  })
  await expect.poll(() => place(page)).toBe(3)
  await playing(page)
  for (let i = 4; i <= 24; i++) {
    await swipe(devtools)
    await expect.poll(() => place(page)).toBe(i)
  }
  await playing(page)
  expect(await count()).toBeLessThan(elements * 1.5)
  expect(await page.locator('video').count()).toBeLessThanOrEqual(2)

  const caption = await reel(page).textContent()
  await reel(page).getByRole('button', { name: 'More' }).tap()
  await page.getByRole('button', { name: 'Not interested' }).tap()
  await expect(reel(page)).not.toHaveText(caption!)
  expect(await place(page)).toBe(24)
  await playing(page)
})

test("a member's videos open from the middle of their grid, and lead back to the same place", async ({
  page,
  controls,
}) => {
  await signIn(page, controls)
  const { id } = await controls.ask('POST', 'members', { displayName: 'Eva' })
  const ids: string[] = await controls.ask('POST', 'posts', { authorId: id, count: 45, kind: 'video' })
  await page.goto(`/users/${id}`)
  await page.getByRole('tab', { name: 'Videos' }).tap()
  const tile = page.getByRole('button', { name: 'Video by Eva' }).nth(16)
  await tile.scrollIntoViewIfNeeded()
  const before = (await tile.boundingBox())!.y
  await tile.tap()
  await playing(page)
  expect(page.url()).toContain(`/reels/${ids.at(-17)}`)
  expect(await place(page)).toBe(16)
  const devtools = await page.context().newCDPSession(page)
  await swipe(devtools, { up: false })
  await expect.poll(() => place(page)).toBe(15)
  await page.goBack()
  await expect(tile).toBeInViewport()
  expect((await tile.boundingBox())!.y).toBeCloseTo(before, 0)
})

test('a double tap only ever likes, and the member reads comments while the reel plays on', async ({
  page,
  controls,
}) => {
  await signIn(page, controls)
  const { id } = await controls.ask('POST', 'members', { displayName: 'Eva' })
  const [postId] = await controls.ask('POST', 'posts', { authorId: id, count: 1, kind: 'video' })
  await page.goto(`/reels/${postId}`)
  await playing(page)
  // The first touch only turns the sound on.
  await page.touchscreen.tap(180, 300)
  const like = reel(page).getByRole('button', { name: 'Like' })
  const devtools = await page.context().newCDPSession(page)
  for (let i = 0; i < 2; i++) {
    await pressTogether(devtools, 1)
    const start = Date.now() / 1000 + 1
    // Both taps are sent together: on a busy machine the second would come too late.
    await Promise.all(
      [start, start + 0.15].flatMap(timestamp => [
        devtools.send('Input.dispatchTouchEvent', {
          type: 'touchStart',
          touchPoints: [{ x: 180, y: 300 }],
          timestamp,
        }),
        devtools.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [], timestamp }),
      ]),
    )
    await expect(like).toHaveAttribute('aria-pressed', 'true')
  }
  await expect(like).toHaveAccessibleName('Like, 1')
  await reel(page).getByRole('button', { name: 'Comments' }).tap()
  await page.getByRole('textbox', { name: 'Add a comment…' }).fill('Wow')
  await page.getByRole('button', { name: 'Send', exact: true }).tap()
  await expect(page.getByRole('dialog').getByRole('paragraph').filter({ hasText: 'Wow' })).toBeVisible()
  await playing(page)
  await page.goBack()
  await expect(reel(page).getByRole('button', { name: 'Comments, 1' })).toBeVisible()
})
