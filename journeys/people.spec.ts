import type { Locator, Page } from '@playwright/test'
import { middleOf, tapTwice } from './fingers'
import {
  test as base,
  type Controls,
  expect,
  hearsNews,
  scrollTo,
  signIn,
  standsStill,
  stopTime,
} from './tavo'

/** `page` is the phone of Mira, whose account is private. Beside it lies that of Hana, whom she does not know. */
const test = base.extend<{ hanas: Page }>({
  hanas: async ({ browser, controls }, use, { slow }) => {
    slow()
    const context = await browser.newContext()
    const page = await context.newPage()
    await signIn(page, controls, 'hana.novak')
    await use(page)
    await context.close()
  },
})

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })
const row = (page: Page, username: string) =>
  page.getByRole('listitem').filter({ has: page.getByText(`@${username}`, { exact: true }) })
const answer = (page: Page, name: string) => page.getByRole('alertdialog').getByRole('button', { name }).tap()

const changes = async (controls: Controls) =>
  (await controls.requests('/v1/follows/*')).filter(({ method }) => method !== 'GET')

test('two members follow each other at the same time, and one of them must be asked first', async ({
  page,
  hanas,
  controls,
}) => {
  await signIn(page, controls)
  await Promise.all([page.goto('/users/hana.novak'), hanas.goto('/users/mira')])
  // Both tap at once: for whoever comes second, the button offers to follow back.
  await Promise.all([page, hanas].map(phone => phone.getByRole('button', { name: /^Follow( back)?$/ }).tap()))
  await expect(button(page, 'Following')).toBeVisible()
  await expect(button(hanas, 'Requested')).toBeVisible()
  await expect(hanas.getByText('Follows you')).toBeVisible()

  await page.goto('/notifications')
  await button(page, 'Requests').tap()
  await row(page, 'hana.novak').getByRole('button', { name: 'Accept' }).tap()
  await expect(row(page, 'hana.novak')).toHaveCount(0)
  await expect(button(hanas, 'Following')).toBeVisible()
  await expect(hanas.getByText('Private account')).toHaveCount(0)
})

test('a tap that was meant for one request accepts none that has just taken its place', async ({
  page,
  controls,
}) => {
  const { id } = await controls.ask('POST', 'members', { username: 'nora', isPrivate: true })
  const ask = async (username: string) => {
    await controls.ask('POST', 'members', { username })
    await controls.as(username, 'PUT', `follows/${id}`)
  }
  await ask('anna')
  await page.clock.install()
  await signIn(page, controls, 'nora')
  await page.goto('/requests')
  const accept = (username: string) => row(page, username).getByRole('button', { name: 'Accept' })
  const place = await middleOf(accept('anna'))
  await hearsNews(controls, id)
  await stopTime(page)
  await ask('stranger')
  // While the clock stands still, nothing is told or drawn.
  await expect(async () => {
    await page.clock.runFor(20)
    await expect(accept('stranger')).toBeVisible({ timeout: 100 })
  }).toPass({ intervals: [0] })
  await page.touchscreen.tap(...place)
  await page.clock.resume()
  await accept('anna').tap()
  await expect(row(page, 'anna')).toHaveCount(0)
  await expect(accept('stranger')).toBeVisible()
})

test('a block parts two members on all their pages, until it is taken back', async ({
  page,
  hanas,
  controls,
}) => {
  await signIn(page, controls)
  await Promise.all([page.goto('/users/hana.novak'), hanas.goto('/users/mira')])
  await button(hanas, 'Follow').tap()
  await expect(page.getByText('Follows you')).toHaveCount(0)
  await button(page, 'More').tap()
  await button(page, 'Block').tap()
  await answer(page, 'Block')
  await expect(page.getByText('You blocked this person')).toBeVisible()
  await expect(hanas.getByText('User not found')).toBeVisible()

  await page.goto('/blocked')
  await row(page, 'hana.novak').getByRole('button', { name: 'Unblock' }).tap()
  await answer(page, 'Unblock')
  await expect(row(page, 'hana.novak')).toHaveCount(0)
  // The request went with the block, and does not come back.
  await expect(button(hanas, 'Follow')).toBeVisible()
})

test('the rest of a double tap does nothing to what the first one has brought', async ({
  page,
  controls,
}) => {
  await signIn(page, controls)
  const devtools = await page.context().newCDPSession(page)
  const twice = async (target: Locator, change: () => Promise<unknown>) =>
    tapTwice(devtools, await middleOf(target), change)

  await page.goto('/requests')
  const rows = page.getByRole('listitem')
  await expect(rows.first()).toBeVisible()
  const [first, second] = await rows.locator('p').allTextContents()
  await twice(rows.first().getByRole('button', { name: 'Accept' }), () =>
    expect(page.getByText(first!, { exact: true })).toHaveCount(0),
  )
  await page.goto('/users/lea.fontaine')
  await expect(button(page, 'Follow')).toBeVisible()
  await twice(button(page, 'Follow'), () => expect(button(page, 'Requested')).toBeVisible())
  await page.goto('/requests')
  await expect(rows.first()).toContainText(second!)
  expect((await changes(controls)).map(({ method }) => method)).toEqual(['POST', 'PUT'])

  await page.goto('/me')
  await button(page, 'Change photo').tap()
  const album = page.waitForEvent('filechooser')
  await standsStill(button(page, 'Choose from gallery'))
  await twice(button(page, 'Choose from gallery'), () => album)
  await button(page, 'Edit profile').tap()
  await expect(page).toHaveURL('/me/edit')
})

test('a search in a long list stays where it is while its rows change', async ({ page, controls }) => {
  await signIn(page, controls)
  const eva = await controls.idOf('eva.chernova')
  await page.goto(`/users/${eva}/followers`)
  await page.getByRole('searchbox').fill(' @Анна ')
  const names = page.getByRole('listitem').getByRole('button', { name: /^Анна/ })
  await expect(names.nth(12)).toBeVisible()
  await expect(row(page, 'guest_10000')).toHaveCount(0)

  const annas = page.getByRole('listitem').filter({ hasText: /guest_9[0-5]\d\dFollow/ })
  await scrollTo(annas.first(), 400)
  const [username] = /guest_\d+/.exec((await annas.first().textContent())!)!
  const here = row(page, username)
  await here.getByRole('button', { name: 'Follow' }).tap()
  await expect(here.getByRole('button', { name: 'Following' })).toBeVisible()

  const place = (await here.boundingBox())!.y
  await controls.ask('POST', 'members', { username: 'late', displayName: 'Анна Поздняя' })
  await controls.as('late', 'PUT', `follows/${eva}`)
  await controls.ask('DELETE', 'requests')
  await controls.as('late', 'PUT', `follows/${await controls.idOf('mira')}`)
  await expect.poll(() => controls.requests(`/v1/follows/${eva}/followers`)).not.toHaveLength(0)
  await expect.poll(async () => (await here.boundingBox())!.y).toBeCloseTo(place, 0)
  await page.mouse.wheel(0, -100_000)
  await expect(button(page, 'Анна Поздняя')).toBeVisible()
})

test('a hundred events at once cost the list on the screen two questions at most, and what is covered none', async ({
  page,
  controls,
}) => {
  await signIn(page, controls)
  const [mira, eva] = await Promise.all(['mira', 'eva.chernova'].map(name => controls.idOf(name)))
  await page.goto('/notifications')
  await button(page, 'Requests').tap()
  await row(page, 'guest_90').getByRole('button').first().tap()
  await page.getByRole('button', { name: /^Following:/ }).tap()
  await row(page, 'eva.chernova').getByRole('button').first().tap()
  await page.getByRole('button', { name: /^Followers:/ }).tap()
  await expect(row(page, 'guest_10000')).toBeVisible()

  await controls.ask('DELETE', 'requests')
  await controls.ask('POST', 'relations', { memberId: mira, followers: 100 })
  const questions = async () => {
    const counts: Record<string, number> = {}
    for (const { path, query } of await controls.requests())
      if (!query?.includes('cursor')) counts[path] = (counts[path] ?? 0) + 1
    return counts
  }
  const list = `/v1/follows/${eva}/followers`
  await expect.poll(questions).toHaveProperty([list])
  // Leaves time for a third request, which must not come.
  await page.waitForTimeout(2_500)
  expect(Math.max(...Object.values(await questions()))).toBeLessThanOrEqual(2)
  for (const path of ['requests/count', 'follows/requests'])
    expect(await questions()).not.toHaveProperty([`/v1/${path}`])
})

test('without a network the row says what it said, and nothing is sent later', async ({ page, controls }) => {
  await signIn(page, controls)
  await page.goto(`/users/${await controls.idOf('eva.chernova')}/followers`)
  const follow = row(page, 'guest_9998').getByRole('button', { name: 'Follow' })
  await follow.scrollIntoViewIfNeeded()
  // What fails here on purpose is reported, and is no failure of the journey.
  page.removeAllListeners('console')
  await page.context().setOffline(true)
  await follow.tap()
  await expect(page.getByText("Can't reach the server")).toHaveCount(1)
  await expect(follow).toBeEnabled()

  await controls.ask('DELETE', 'requests')
  await page.context().setOffline(false)
  await expect.poll(() => controls.requests('/v1/follows/*')).not.toHaveLength(0)
  expect(await changes(controls)).toEqual([])
  await expect(follow).toBeEnabled()
})

test('where a relation ends, posts and stories go at once, and come where one begins', async ({
  page,
  controls,
}) => {
  const join = async (username: string, fields: object = {}) => {
    const { id } = await controls.ask('POST', 'members', { username, displayName: username, ...fields })
    const [post] = await controls.ask('POST', 'posts', { authorId: id, count: 1, kind: 'photo' })
    await controls.ask('POST', 'stories', { authorId: id })
    return { id, post }
  }
  const me = await join('vera.news')
  const [max, petra, sam] = [await join('max'), await join('petra', { isPrivate: true }), await join('sam')]
  for (const { id } of [max, petra]) await controls.as('vera.news', 'PUT', `follows/${id}`)
  await controls.as('petra', 'POST', `follows/requests/${me.id}/approve`)

  await signIn(page, controls, 'vera.news')
  await page.getByRole('navigation').getByRole('button', { name: 'Home', exact: true }).tap()
  const post = (name: string) => page.getByRole('article', { name: `Post by ${name}` })
  const circle = (name: string) => page.getByRole('button', { name: `${name}, Stories` })
  for (const name of ['max', 'petra'])
    for (const shown of [post(name), circle(name)]) await expect(shown).toHaveCount(1)

  await controls.as('vera.news', 'PUT', `follows/${sam.id}`)
  for (const shown of [post('sam'), circle('sam')]) await expect(shown).toHaveCount(1)
  await controls.as('petra', 'DELETE', `follows/followers/${me.id}`)
  for (const shown of [post('petra'), circle('petra')]) await expect(shown).toHaveCount(0)

  // Blocked members also disappear while the service has not answered yet.
  await post('max').getByText('max', { exact: true }).first().tap()
  await button(page, 'More').tap()
  await button(page, 'Block').tap()
  await controls.misbehave({ path: '/v1/feed/*', delayMs: 60_000 })
  await controls.misbehave({ path: '/v1/stories', delayMs: 60_000 })
  await answer(page, 'Block')
  await expect(page.getByText('You blocked this person')).toBeVisible()
  await page.goBack()
  await expect(post('sam')).toHaveCount(1)
  for (const shown of [post('max'), circle('max')]) await expect(shown).toHaveCount(0)
})
