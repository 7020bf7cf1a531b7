import type { Page } from '@playwright/test'
import { draw } from './fingers'
import { expect, scrollTo, signIn, standsStill, test } from './tavo'

const feed = '/v1/feed/following'
const posts = (page: Page) => page.getByRole('article')
const tab = (page: Page, name: string) =>
  page.getByRole('navigation').getByRole('button', { name, exact: true })

async function openHome(page: Page) {
  await tab(page, 'Home').tap()
  await expect(posts(page).first()).toBeVisible()
}

/** Down to where nothing more comes. */
async function scrollToEnd(page: Page) {
  await scrollTo(page.getByRole('button', { name: 'Retry' }), 3000)
}

/** The app also asks again by itself, once it is connected. */
async function askAgain(page: Page) {
  const retry = page.getByRole('button', { name: 'Retry' })
  await expect(async () => {
    if (await retry.isVisible()) await retry.tap({ timeout: 2000 })
    await expect(retry).toHaveCount(0, { timeout: 2000 })
  }).toPass()
}

async function pull(page: Page) {
  const devtools = await page.context().newCDPSession(page)
  await draw(devtools, { from: [200, 300], to: [200, 600] })
}

test('posts stay when more of them do not come, and more come when asked again', async ({
  page,
  controls,
}) => {
  await signIn(page, controls)
  await openHome(page)
  await controls.misbehave({ path: feed, status: 500, times: 100 })
  await scrollToEnd(page)
  await expect(posts(page).first()).toBeVisible()
  await controls.behave()
  await askAgain(page)
  await expect(posts(page).last()).toBeVisible()
})

test('posts go when the service knows nothing of them any more', async ({ page, controls }) => {
  await signIn(page, controls)
  await openHome(page)
  await controls.misbehave({ path: feed, status: 404, times: 100 })
  await scrollToEnd(page)
  await expect(posts(page)).toHaveCount(0)
  await controls.behave()
  await askAgain(page)
  await expect(posts(page).first()).toBeVisible()
})

test('a pull while the posts are on their way brings everything anew, once', async ({ page, controls }) => {
  await signIn(page, controls)
  await controls.misbehave({ path: feed, times: 1, delayMs: 5000 })
  await tab(page, 'Home').tap()
  await expect(page.getByRole('img', { name: 'Loading content' }).last()).toBeVisible()
  await expect.poll(async () => (await controls.requests(feed)).length).toBe(1)
  await controls.ask('DELETE', 'requests')
  await pull(page)
  await expect(posts(page).first()).toBeVisible()
  for (const path of [feed, '/v1/stories', '/v1/live'])
    await expect.poll(async () => (await controls.requests(path)).length, path).toBeGreaterThan(0)
  await expect(page.getByRole('button', { name: 'Refresh' })).not.toHaveAttribute('aria-busy', 'true')
  expect((await controls.requests(feed)).length).toBe(1)
})

test('the tab keeps its place, and a second tap on it leads back to the top', async ({ page, controls }) => {
  await signIn(page, controls)
  await openHome(page)
  await page.mouse.move(200, 600)
  await page.mouse.wheel(0, 2500)
  const stories = page.getByRole('region', { name: 'Stories' })
  await expect(stories).not.toBeInViewport()
  const post = posts(page).filter({ visible: true }).nth(1)
  await standsStill(page.getByRole('article').first())
  await expect(post).toBeVisible()
  const place = await post.boundingBox()

  await tab(page, 'Search').tap()
  await expect(posts(page).filter({ visible: true })).toHaveCount(0)
  await tab(page, 'Home').tap()
  await expect.poll(() => post.boundingBox()).toEqual(place)

  await tab(page, 'Home').tap()
  await expect(stories).toBeInViewport()
})

test('the posts of one account never show in another', async ({ page, controls }) => {
  const openAccounts = () => page.getByRole('button', { name: 'Accounts' }).tap()
  await signIn(page, controls)
  await openHome(page)
  await openAccounts()
  await page.getByRole('button', { name: 'Sign in to another account' }).tap()
  await expect(page.getByRole('heading', { name: 'Your email' })).toBeVisible()
  await signIn(page, controls, 'tom.hale')

  // This late, empty answer belongs to the second account: taken for the first one's, it would empty that list.
  await controls.misbehave({
    path: feed,
    times: 1,
    delayMs: 3000,
    status: 200,
    body: { items: [], nextCursor: null },
  })
  const asked = page.waitForRequest(`**${feed}`)
  await tab(page, 'Home').tap()
  const late = (await asked).response()
  await openAccounts()
  await page.getByRole('button', { name: 'Мира Левина' }).tap()
  await openHome(page)
  await late
  await expect(posts(page).first()).toBeVisible()
})

test('what is news on the air and in the inboxes shows by itself', async ({ page, controls }) => {
  // Read on their way: the browser does not keep answers for long.
  const answer = (path: string) =>
    new Promise<unknown>(read =>
      page.route(path, async route => {
        const response = await route.fetch()
        read(await response.json())
        await route.fulfill({ response })
      }),
    )
  const me = answer('**/v1/users/me')
  const live = answer('**/v1/live')
  await signIn(page, controls)
  await openHome(page)
  const { id: memberId } = (await me) as { id: string }
  const [{ id: streamId, host }] = (await live) as [{ id: string; host: { id: string; displayName: string } }]
  const tell = (name: string, payload: object) => controls.ask('POST', 'events', { memberId, name, payload })

  const circle = page.getByRole('button', { name: `${host.displayName}, LIVE` })
  await expect(circle).toBeVisible()
  await tell('live:ended', { streamId })
  await expect(circle).toHaveCount(0)
  await tell('notification:inbox_v3_changed', { unread: 3 })
  await expect(page.getByRole('button', { name: 'Notifications: 3' })).toBeVisible()
  await controls.ask('POST', 'messages', { from: host.id, to: memberId, count: 100 })
  await expect(page.getByRole('button', { name: 'Messages: 99+' })).toBeVisible()
})

test('who is on air stays in sight while the service decides on their promotion', async ({
  page,
  controls,
}) => {
  const streams = await controls.as('mira', 'GET', 'live/promotions/stories')
  await signIn(page, controls)
  await controls.misbehave({ path: '/v1/live/*', method: 'POST', delayMs: 60_000 })
  await openHome(page)
  const { host, title } = streams[0].stream
  await expect(page.getByRole('button', { name: `${host.displayName} · ${title}` })).toBeSeen()
  await expect(page.getByRole('button', { name: `${host.displayName}, LIVE` })).toHaveCount(0)
})

test('the service hears what was looked at, though the app is closed at once', async ({ page, controls }) => {
  await signIn(page, controls)
  await openHome(page)
  // All lines to the service are taken, so the request is still waiting when its page has gone.
  await controls.misbehave({ path: '/v1/slow/*', delayMs: 600_000 })
  await page.evaluate(() => {
    for (let i = 0; i < 10; i++) fetch(`/v1/slow/${i}`).catch(() => {})
  })
  await page.close()
  const heard = async () => (await controls.requests('/v1/feed/events')).map(({ status }) => status)
  await expect.poll(heard).toEqual([200])
})
