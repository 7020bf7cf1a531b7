import type { Page } from '@playwright/test'
import { moving } from './journey'
import { type Controls, expect, scrollTo, signIn, test } from './tavo'

const cards = (page: Page) => page.getByRole('article')
const heart = (page: Page, card = 0) =>
  cards(page).nth(card).getByRole('button', { name: 'Like', exact: true })
const isPlaying = (page: Page, from = 0) =>
  page.evaluate(
    from => [...document.querySelectorAll('video')].some(each => !each.paused && each.currentTime > from),
    from,
  )

async function openHome(page: Page) {
  await page.getByRole('navigation').getByRole('button', { name: 'Home', exact: true }).tap()
  await expect(cards(page).first()).toBeVisible()
}

/** Somebody new, whose feed holds what this journey puts in. */
async function join(controls: Controls, fields: object = {}) {
  const { id, username } = await controls.ask('POST', 'members', fields)
  return { id, username } as Record<'id' | 'username', string>
}

const publish = (controls: Controls, authorId: string, count: number, kind = 'photo'): Promise<string[]> =>
  controls.ask('POST', 'posts', { authorId, count, kind })

test('a heart answers at once, also where the network comes and goes, and is there at the next start', async ({
  page,
  controls,
  context,
}) => {
  await signIn(page, controls)
  await openHome(page)
  await controls.misbehave({ path: '/v1/posts/*', drop: 'after', times: 1, delayMs: 60_000 })
  const confirmed = page.waitForResponse(answer => answer.url().endsWith('/like') && answer.ok())
  await heart(page).tap()
  await expect(heart(page)).toHaveAttribute('aria-pressed', 'true')
  await controls.behave()
  await confirmed

  await context.setOffline(true)
  await page.mouse.move(200, 500)
  await page.mouse.wheel(0, 900)
  await expect(cards(page).nth(1)).toBeVisible()
  await context.setOffline(false)
  await controls.misbehave({ path: '/v1/feed/*', delayMs: 60_000 })
  await page.reload()
  await expect(heart(page)).toHaveAttribute('aria-pressed', 'true')
})

test('a feed whose cursor has expired goes on', async ({ page, controls }) => {
  const me = await join(controls)
  await publish(controls, me.id, 45)
  await signIn(page, controls, me.username)
  await openHome(page)
  await controls.ask('POST', 'feeds/expire')
  await scrollTo(page.locator('[aria-posinset="45"]'), 4000)
})

test.describe('where things may move', () => {
  test.use(moving)

  test('a video plays while it is looked at, never behind another page, and recovers when its answer stops', async ({
    page,
    controls,
  }) => {
    const me = await join(controls)
    const [id] = await publish(controls, me.id, 1, 'video')
    const { media } = await controls.as(me.username, 'GET', `posts/${id}`)
    await controls.misbehave({
      path: new URL(media[0].url, controls.address).pathname,
      stallAfter: 60_000,
      times: 1,
    })
    await signIn(page, controls, me.username)
    await openHome(page)
    await expect.poll(() => isPlaying(page, 3), { timeout: 60_000 }).toBe(true)
    await cards(page).getByRole('link', { name: me.username }).first().tap()
    await expect.poll(() => isPlaying(page)).toBe(false)
    await page.goBack()
    await expect(page.getByRole('button', { name: 'Open video' })).toBeVisible()
    expect(await isPlaying(page)).toBe(false)
  })

  test('a video that could not open plays by itself when the line is back', async ({ page, controls }) => {
    const me = await join(controls)
    await publish(controls, me.id, 1, 'video')
    await controls.misbehave({ path: '/media/*', drop: 'before' })
    await signIn(page, controls, me.username)
    await openHome(page)
    const post = page.getByRole('article', { name: /^Post by/ })
    await expect(post.getByText("Couldn't open the video")).toBeVisible()
    await controls.behave()
    await controls.ask('POST', 'sockets', { cut: true })
    await expect.poll(() => isPlaying(page)).toBe(true)
  })
})

test('for who asked for less movement, a video waits until it is pressed', async ({ page, controls }) => {
  const me = await join(controls)
  await publish(controls, me.id, 1, 'video')
  await page.clock.install()
  await signIn(page, controls, me.username)
  await openHome(page)
  const cover = cards(page).getByRole('button', { name: /^Video by/ })
  await expect(cover).toBeInViewport({ ratio: 0.6 })
  await page.clock.runFor(2_000)
  expect(await cover.count()).toBe(1)
  await cover.tap()
  await expect.poll(() => isPlaying(page)).toBe(true)
})

test('a post of a profile opens among its neighbours, and is read on in both directions', async ({
  page,
  controls,
}) => {
  const author = await join(controls, { displayName: 'Vera', username: 'vera.posts' })
  const ids = await publish(controls, author.id, 60)
  await signIn(page, controls)
  await page.evaluate(id => window.open(`/users/${id}`, '_self'), author.id)
  await page.getByRole('button', { name: 'Post by Vera' }).nth(9).tap()
  const opened = page.locator('[aria-posinset="10"]').getByRole('article')
  await expect(opened).toBeInViewport({ ratio: 0.5 })
  await opened.getByRole('button', { name: 'Like', exact: true }).tap()
  await expect
    .poll(async () => (await controls.requests(`/v1/posts/${ids.at(-10)}/like`)).map(each => each.status))
    .toEqual([200])

  await scrollTo(page.locator('[aria-posinset="1"] article'), -700)
  await scrollTo(page.locator('[aria-posinset="60"] article'), 1500)
  await page.goBack()
  await expect(page.getByRole('tab', { name: 'Posts' })).toHaveAttribute('aria-selected', 'true')
})

test('two accounts meet the same posts, each with their own heart', async ({
  page,
  controls,
  browser,
  baseURL,
}) => {
  const [one, other] = [await join(controls), await join(controls)]
  const [id] = await publish(controls, one.id, 1)
  const openPost = async (phone: Page, username: string) => {
    await signIn(phone, controls, username)
    await phone.goto(`/posts/${id}`)
    await expect(cards(phone)).toBeVisible()
  }
  await openPost(page, one.username)
  await heart(page).tap()
  await expect(page.getByRole('button', { name: 'Likes: 1' })).toBeVisible()
  const context = await browser.newContext({ baseURL: baseURL!, hasTouch: true })
  const theirs = await context.newPage()
  await openPost(theirs, other.username)
  await expect(heart(theirs)).toHaveAttribute('aria-pressed', 'false')
  await heart(theirs).tap()
  await expect(theirs.getByRole('button', { name: 'Likes: 2' })).toBeVisible()
  await context.close()
})

test('a deleted post leaves the name above its neighbours, and its links say that it is gone', async ({
  page,
  controls,
}) => {
  const me = await join(controls, { displayName: 'Vera', username: 'vera.posts' })
  const [, id] = await publish(controls, me.id, 3)
  await signIn(page, controls, me.username)
  const open = (location: string) => page.evaluate(to => window.open(to, '_self'), location)
  await open(`/users/${me.id}/posts/${id}`)
  const opened = page.locator('[aria-posinset="2"]').getByRole('article')
  await opened.getByRole('button', { name: 'More' }).tap()
  await page.getByRole('button', { name: 'Delete' }).tap()
  await page.getByRole('alertdialog').getByRole('button', { name: 'Delete' }).tap()
  await expect(page.locator('[aria-setsize="2"]').first()).toBeVisible()
  await expect(page.getByRole('heading', { name: me.username })).toBeVisible()
  for (const location of [`/posts/${id}`, `/users/${me.id}/posts/${id}`]) {
    await page.goto(location)
    await expect(page.getByText("This post isn't available")).toBeVisible()
    await expect(page.getByRole('button', { name: 'Retry' })).toHaveCount(0)
  }
})

test('what became of a post elsewhere shows wherever it is opened, and nothing old is written over it', async ({
  page,
  controls,
}) => {
  const me = await join(controls, { username: 'vera.old' })
  const [first, second, third] = await publish(controls, me.id, 3)
  await signIn(page, controls, me.username)
  await openHome(page)
  const change = (id: string, method: string, body?: object) =>
    controls.as(me.username, method, `posts/${id}`, body)
  const caption = 'Written on the other phone'
  await change(third!, 'PATCH', { caption, location: null, hashtags: [], taggedUserIds: [] })
  await cards(page).first().getByRole('button', { name: 'More' }).tap()
  await page.getByRole('button', { name: 'Edit' }).tap()
  await expect(page.getByRole('textbox', { name: 'Write a caption…' })).toHaveValue(caption)
  await page.getByRole('button', { name: 'Done' }).tap()
  await expect(cards(page).first()).toContainText(caption)

  // The post was deleted meanwhile: its heart finds out that there is nothing left to like.
  await change(second!, 'DELETE')
  await heart(page, 1).tap()
  await expect(page.getByText('This is no longer here')).toBeVisible()
  await expect(cards(page)).toHaveCount(2)

  // The phone still has a copy of both posts, but must not show them as if they were there.
  const [video] = await publish(controls, me.id, 1, 'video')
  await page.goto(`/reels/${video}?userId=${me.id}`)
  await expect.poll(() => isPlaying(page)).toBe(true)
  for (const id of [first!, video!]) await change(id, 'DELETE')
  await page.reload()
  await expect(page.getByText("This post isn't available")).toBeVisible()
  await page.goto(`/posts/${first}`)
  await expect(page.getByText("This post isn't available")).toBeVisible()
})
