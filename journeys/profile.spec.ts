import type { Page } from '@playwright/test'
import { io } from 'socket.io-client'
import { expect, hearsNews, signIn, stopTime, test } from './tavo'

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })
const heading = (page: Page, name: string) => page.getByRole('heading', { name, exact: true })
/** Who is followed by somebody is asked to follow back. */
const follow = (page: Page) => page.getByRole('button', { name: /^Follow( back)?$/ })
const tab = (page: Page, name: string) =>
  page.getByRole('navigation').getByRole('button', { name, exact: true })

test('a profile opens from a face, a name in a text, a list and a link, and all of them say the same', async ({
  page,
  controls,
}) => {
  test.slow()
  await signIn(page, controls)
  await tab(page, 'Home').tap()
  const post = page
    .getByRole('article')
    .filter({
      hasNot: page.getByRole('link', { name: 'mira' }),
      has: page.getByRole('paragraph').getByRole('link'),
    })
    .first()
  const username = (await post.getByRole('link').first().textContent())!
  const id = await controls.idOf(username)
  await controls.ask('DELETE', 'requests')
  const visits = async () => (await controls.requests(`/v1/profiles/${id}/visit`)).length

  await post.locator('header').tap({ position: { x: 30, y: 30 } })
  await expect(heading(page, username)).toBeVisible()
  await button(page, 'Back').tap()
  await post.getByRole('paragraph').getByRole('link', { name: username }).tap()
  await expect(heading(page, username)).toBeVisible()

  await page.getByRole('button', { name: /^Followers:/ }).tap()
  await page.getByRole('listitem').filter({ hasText: '@mira' }).getByRole('button').first().tap()
  await expect(button(page, 'Edit profile')).toBeVisible()
  await page.getByRole('button', { name: /^Following:/ }).tap()
  await page.getByRole('searchbox').fill(username)
  await page
    .getByRole('listitem')
    .filter({ hasText: `@${username}` })
    .getByRole('button')
    .first()
    .tap()
  await expect(button(page, 'Following')).toBeVisible()
  await expect.poll(visits).toBe(3)

  await button(page, 'Following').tap()
  await page.getByRole('alertdialog').getByRole('button', { name: 'Unfollow' }).tap()
  await expect(follow(page)).toBeVisible()
  for (const below of [
    page.getByRole('searchbox'),
    button(page, 'Edit profile'),
    page.getByRole('searchbox'),
  ]) {
    // By the phone's own Back: so soon, a second tap on the button would be the rest of a double tap.
    await page.goBack()
    await expect(below).toBeVisible()
    await expect(button(page, 'Back')).toHaveCount(1)
  }
  await button(page, 'Back').tap()
  await expect(follow(page)).toBeVisible()
  await expect(heading(page, username)).toHaveCount(1)
  // Coming back to a profile is no new visit.
  expect(await visits()).toBe(3)

  await page.goto(`/u/${id}`)
  await expect(heading(page, username)).toBeVisible()
  await expect(follow(page)).toBeVisible()
})

test('nothing on a profile moves for what comes a moment later', async ({ page, controls }) => {
  const mira = await controls.idOf('mira')
  const [{ host }] = await controls.as('mira', 'GET', 'live')
  await controls.ask('POST', 'stories', { authorId: host.id, highlight: 'Sea' })
  await page.clock.install()
  await signIn(page, controls)
  const answered = async (path: string) => (await controls.requests(path)).some(each => each.status === 200)
  for (const late of [`/v1/users/${host.id}/highlights`, `/v1/live/hosts/${host.id}`]) {
    await page.goto(`/users/${mira}/following`)
    await page.getByRole('searchbox').fill(host.username)
    await button(page, host.displayName).waitFor()
    await controls.ask('DELETE', 'requests')
    await controls.misbehave({ path: late, delayMs: 600_000 })
    // Nobody waits for it for long.
    await stopTime(page)
    await button(page, host.displayName).tap()
    await expect.poll(() => answered(`/v1/profiles/${host.id}`)).toBe(true)
    await expect.poll(() => answered(`/v1/users/${host.id}/posts`)).toBe(true)
    await expect(page.getByRole('tablist')).toHaveCount(0)
    await controls.behave()
    await page.getByRole('tablist').waitFor()
    expect(await page.getByRole('region', { name: 'Highlights' }).count()).toBe(1)
    expect(await page.getByText('On air now').count()).toBe(1)
    await page.clock.resume()
  }
})

test("the counts of one's own profile follow what others do", async ({ page, controls }) => {
  await signIn(page, controls)
  const mira = await controls.idOf('mira')
  await tab(page, 'Profile').tap()
  await expect(button(page, 'Followers: 90')).toBeVisible()
  await hearsNews(controls, mira)
  await controls.ask('POST', 'relations', { memberId: mira, followers: 5 })
  await expect(button(page, 'Followers: 95')).toBeVisible()
})

test('a page that is frozen says at once that its member left, and that the member is back', async ({
  page,
  controls,
}) => {
  const { accessToken: token } = await controls.ask('POST', 'members')
  const userId = await controls.idOf('mira')
  const socket = io(controls.address, { path: '/ws', transports: ['websocket'], auth: { token } })
  let online: boolean | undefined
  socket.on('presence:changed', change => {
    online = change.online ?? false
  })
  await socket.emitWithAck('presence:watch', { userId })

  await page.clock.install()
  await signIn(page, controls)
  await expect.poll(() => online).toBe(true)
  // The events of a browser that stops a page; Playwright's pages are never stopped in earnest.
  const tell = (event: string) => page.evaluate(name => document.dispatchEvent(new Event(name)), event)
  // A member who only looks at something else has some seconds to come back. A page that is stopped has none.
  await stopTime(page)
  await tell('freeze')
  await expect.poll(() => online).toBe(false)
  await page.clock.resume()
  await tell('resume')
  await expect.poll(() => online).toBe(true)
  socket.close()
})
