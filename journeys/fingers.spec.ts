// Which thing a touch belongs to, where several could take it.

import { draw, flickAndTap, middleOf, tapTwice } from './fingers'
import { expect, signIn, standsStill, test } from './tavo'

test('two fingers on the first photo look at it from near, and leave the list alone', async ({
  page,
  controls,
}) => {
  await signIn(page, controls)
  await page.getByRole('navigation').getByRole('button', { name: 'Home', exact: true }).tap()
  const devtools = await page.context().newCDPSession(page)
  const post = page.getByRole('article').first()
  await expect(post).toBeInViewport()
  const asked = async () => (await controls.requests('/v1/feed/following')).length
  const before = await asked()
  const [x, y] = await middleOf(post)
  const lifted = page.waitForFunction(() => document.querySelector(':popover-open'))
  await draw(devtools, { from: [x, y - 10], to: [x, y - 20] }, { from: [x, y + 10], to: [x, y + 200] })
  await lifted
  await page.getByRole('navigation').getByRole('button', { name: 'Search' }).tap()
  expect(await asked()).toBe(before)
})

test('a finger from the edge closes the page; elsewhere it goes to the next of two lists', async ({
  page,
  controls,
}) => {
  await signIn(page, controls)
  await page.getByRole('navigation').getByRole('button', { name: 'Profile' }).tap()
  await page.getByRole('button', { name: /Following/ }).tap()
  const tab = (name: string) => page.getByRole('tab', { name })
  await expect(tab('Following')).toHaveAttribute('aria-selected', 'true')
  const devtools = await page.context().newCDPSession(page)
  await draw(devtools, { from: [100, 500], to: [300, 500] })
  await expect(tab('Followers')).toHaveAttribute('aria-selected', 'true')
  await tab('Following').tap()
  await draw(devtools, { from: [5, 500], to: [300, 500] })
  await expect(tab('Following')).toHaveCount(0)
})

test('a tap counts soon after a swipe, though Chromium makes no click of it', async ({ page, controls }) => {
  await signIn(page, controls)
  const tab = (name: string) => page.getByRole('navigation').getByRole('button', { name })
  const profile = await middleOf(tab('Profile'))
  const devtools = await page.context().newCDPSession(page)
  for (const [name, later] of [
    ['Search', 50],
    ['Home', 50],
    ['Search', 1700],
  ] as const) {
    await tab(name).tap()
    await flickAndTap(devtools, [330, 600], [60, 600], profile, later)
    await expect(tab('Profile')).toHaveAttribute('aria-current', 'page')
  }
  // Here, nobody takes the stroke.
  await page.goto('/settings')
  const language = await middleOf(page.getByRole('button', { name: 'Language', exact: true }))
  await flickAndTap(devtools, [330, 600], [60, 600], language)
  await expect(page.getByRole('radio', { name: 'English' })).toBeInViewport()
})

test('a swipe turns the tabs also from a row that has nothing more to show', async ({ page, controls }) => {
  await signIn(page, controls)
  const tab = (name: string) => page.getByRole('navigation').getByRole('button', { name })
  await tab('Profile').tap()
  const highlights = page.getByRole('region', { name: 'Highlights' })
  await standsStill(highlights)
  const [x, y] = await middleOf(highlights)
  await draw(await page.context().newCDPSession(page), { from: [x - 100, y], to: [x + 100, y] })
  await expect(tab('LIVE')).toHaveAttribute('aria-current', 'page')
})

test('a tap beside a list that still moves counts, and one on the list only stops it', async ({
  page,
  controls,
}) => {
  await signIn(page, controls)
  const tab = (name: string) => page.getByRole('navigation').getByRole('button', { name })
  await tab('Home').tap()
  await expect(page.getByRole('article').first()).toBeInViewport()
  const devtools = await page.context().newCDPSession(page)
  await flickAndTap(devtools, [200, 650], [200, 250], [200, 450])
  await flickAndTap(devtools, [200, 650], [200, 250], await middleOf(tab('Search')))
  await expect(tab('Search')).toHaveAttribute('aria-current', 'page')
})

test('a finger that rests on a button without words reads what it does', async ({ page, controls }) => {
  await signIn(page, controls)
  const [x, y] = await middleOf(page.getByRole('navigation').getByRole('button', { name: 'Profile' }))
  const devtools = await page.context().newCDPSession(page)
  await devtools.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints: [{ x, y }] })
  await expect(page.getByText('Profile', { exact: true })).toBeInViewport({ ratio: 1 })
  await devtools.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] })
  await expect(page.getByText('Profile', { exact: true })).toHaveCount(0)
  await expect(page).toHaveURL(/reels$/)
})

test('a small control is reached from beside it, and takes no tap from a name', async ({
  page,
  controls,
}) => {
  await signIn(page, controls)
  const id = await controls.idOf('mira')
  await page.goto(`/users/${id}/following`)
  const title = page.getByRole('heading', { name: 'mira' })
  const name = title.getByRole('link')
  await standsStill(title)
  const [x, y] = await middleOf(title.getByRole('button', { name: 'Verified profile' }))
  await page.touchscreen.tap(x + 18, y + 16)
  const explanation = page.getByRole('alertdialog')
  await explanation.getByRole('button', { name: 'Got it' }).tap()
  await expect(explanation).toHaveCount(0)
  const { x: start, width } = (await name.boundingBox())!
  await page.touchscreen.tap(start + width - 4, y)
  await expect(page).not.toHaveURL(/following$/)
})

test('the second of two quick taps does not fall through the sheet that the first has closed', async ({
  page,
  controls,
}) => {
  await signIn(page, controls)
  await page.goto('/settings')
  await page.getByRole('button', { name: 'Who can message me', exact: true }).tap()
  const sheet = page.getByRole('dialog')
  const choice = sheet.getByRole('button').last()
  await expect(choice).toBeInViewport({ ratio: 1 })
  await page.waitForFunction(() => document.getAnimations().every(move => move.playState !== 'running'))
  const devtools = await page.context().newCDPSession(page)
  await tapTwice(devtools, await middleOf(choice), () => expect(sheet).toHaveCount(0))
  await expect(page).toHaveURL(/\/settings$/)
})

test('… nor through the small window, into the stream below', async ({ page, controls }) => {
  const [{ id, host }] = await controls.as('mira', 'GET', 'live')
  await signIn(page, controls)
  await page.goto(`/live/${id}`)
  // A thumb finds the dot beside the host's name, small as it is.
  const [x, y] = await middleOf(page.getByRole('button', { name: 'On air — details' }).first())
  await page.touchscreen.tap(x + 8, y + 8)
  await page.getByRole('alertdialog', { name: 'Host on air' }).getByRole('button', { name: 'Got it' }).tap()
  await page.getByRole('button', { name: 'More', exact: true }).tap()
  await page.getByRole('button', { name: 'Picture in picture' }).tap()
  await page.getByRole('navigation').getByRole('button', { name: 'LIVE' }).tap()
  await page.getByRole('button', { name: 'Featured live' }).waitFor()
  const close = page.getByRole('region', { name: host.displayName }).getByRole('button', { name: 'Close' })
  await expect(close).toBeEnabled()
  const devtools = await page.context().newCDPSession(page)
  await tapTwice(devtools, await middleOf(close), () => expect(close).toHaveCount(0))
  // If the second tap had opened the stream below, that would now lie over the tabs.
  await page.getByRole('navigation').getByRole('button', { name: 'Search' }).tap()
})
