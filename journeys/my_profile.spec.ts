import type { Browser, Page } from '@playwright/test'
import { moving } from './journey'
import { builtScript } from './pages/builds'
import { type Controls, expect, hearsNews, signIn, test } from './tavo'

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })
const field = (page: Page, name: string) => page.getByRole('textbox', { name, exact: true })
const heading = (page: Page, name: string) => page.getByRole('heading', { name, exact: true })
/** The name on the profile. Its heading also holds the badge, so the text is only a part of it. */
const name = (page: Page, text: string) => page.getByRole('heading', { name: text }).first()

/** Somebody else's phone. */
async function otherPhone(browser: Browser, controls: Controls, username: string) {
  const context = await browser.newContext({ baseURL: controls.address })
  const page = await context.newPage()
  await signIn(page, controls, username)
  return page
}

async function openOwn(page: Page) {
  await page.getByRole('navigation').getByRole('button', { name: 'Profile', exact: true }).tap()
  await button(page, 'Edit profile').waitFor()
}

async function openTavoPlus(page: Page) {
  await openOwn(page)
  await button(page, 'Menu').tap()
  await button(page, 'Tavo+').tap()
}

test('a changed profile shows at once wherever its member stands, and to everybody else', async ({
  page,
  controls,
  browser,
}) => {
  await signIn(page, controls)
  await openOwn(page)
  const post = page.getByRole('button', { name: /^Post/ }).first()
  await button(page, 'Edit profile').tap()

  // Who has left the form hears of a refusal, too.
  const refusal = page.getByText('This @username is taken')
  await controls.misbehave({ path: '/v1/users/me', method: 'PATCH', delayMs: 120_000, times: 1 })
  const saving = page.waitForRequest(request => request.method() === 'PATCH')
  await field(page, 'Username').fill('vera.sokolova')
  await button(page, 'Done').tap()
  await saving
  await button(page, 'Back').tap()
  await controls.behave()
  await expect(refusal).toBeVisible()

  await button(page, 'Edit profile').tap()
  await field(page, 'Username').fill('vera.sokolova')
  await button(page, 'Done').tap()
  await expect(field(page, 'Username')).toHaveAccessibleDescription(/This @username is taken/)
  await expect(field(page, 'Username')).toBeFocused()

  // The answer is lost, and what the app sends again finds the change in force.
  await controls.misbehave({ path: '/v1/users/me', method: 'PATCH', drop: 'after', times: 1 })
  await field(page, 'Username').fill('mira.at.dawn')
  await field(page, 'Name').fill('Mira at Dawn')
  await field(page, 'Bio').fill('')
  await button(page, 'Done').dblclick()
  await expect(heading(page, 'mira.at.dawn')).toBeVisible()
  await expect(name(page, 'Mira at Dawn')).toBeVisible()
  await expect(page.getByText('Кофе без сахара')).toHaveCount(0)

  await post.tap()
  await expect(page.getByRole('article').getByRole('link', { name: 'mira.at.dawn' }).first()).toBeVisible()
  await button(page, 'Back').tap()
  await button(page, 'Edit profile').tap()
  await expect(page.getByText(/^You can change it on/)).toBeVisible()
  await button(page, 'Change back to @mira').tap()
  await button(page, 'Done').tap()
  await expect(heading(page, 'mira')).toBeVisible()

  const other = await otherPhone(browser, controls, 'tom.hale')
  await other.goto('/users/mira')
  await expect(name(other, 'Mira at Dawn')).toBeVisible()
  await other.context().close()
})

test('another window asks before it ends a half-edited profile', async ({ page, controls }) => {
  await signIn(page, controls)
  await openOwn(page)
  await button(page, 'Edit profile').tap()
  await field(page, 'Bio').fill('Half of it')
  const other = await page.context().newPage()
  await other.goto('/')
  await button(other, 'Use here').tap()
  await expect(button(other, 'End it and continue here')).toBeVisible()
  await other.close()
  await page.bringToFront()
  await expect(field(page, 'Bio')).toHaveValue('Half of it')
  await button(page, 'Back').tap()
  await expect(button(page, 'Edit profile')).toBeVisible()
})

test('a username that another phone has changed meanwhile is told, and keeps nothing else from being saved', async ({
  page,
  controls,
}) => {
  const { id } = await controls.ask('POST', 'members', { username: 'vera.one' })
  await signIn(page, controls, 'vera.one')
  await openOwn(page)
  await controls.ask('PATCH', `members/${id}`, { bio: 'In the woods' })
  await button(page, 'Edit profile').tap()
  // The form begins with the newest record, so nothing old can be written over it.
  expect(await field(page, 'Bio').inputValue()).toBe('In the woods')
  await field(page, 'Username').fill('vera.two')
  await field(page, 'Bio').fill('By the sea')
  await controls.as('vera.one', 'PATCH', 'users/me', { username: 'vera.three' })
  await button(page, 'Done').tap()
  await expect(page.getByText(/Your username is now @vera\.three\. You can change it on/)).toBeVisible()
  await expect(field(page, 'Username')).toHaveValue('vera.three')
  await button(page, 'Done').tap()
  await expect(heading(page, 'vera.three')).toBeVisible()
  await expect(page.getByText('By the sea')).toBeVisible()
})

test('a live background is paid for once, put on, and taken off again', async ({ page, controls }) => {
  await signIn(page, controls)
  await openTavoPlus(page)
  await button(page, 'Live backgrounds').tap()
  await expect(page.getByText('Balance: 1,200 Tavo Coins')).toBeVisible()
  await page.getByRole('button', { name: /^Saturn|Sunrise on Saturn/ }).tap()
  await controls.misbehave({ path: '/v1/users/me/live-backgrounds/*', drop: 'after', times: 1 })
  await button(page, 'Buy for 500 Tavo Coins').dblclick()
  await button(page, 'Apply to profile').tap()
  const background = button(page, 'Choose a profile background')
  await expect(background).toHaveAccessibleDescription('Sunrise on Saturn')

  await button(page, 'Live backgrounds').tap()
  await expect(page.getByText('Balance: 700 Tavo Coins')).toBeVisible()
  await expect(page.getByRole('button', { name: 'Sunrise on Saturn On your profile' })).toBeVisible()
  await page.goBack()
  await background.tap()
  await button(page, 'Standard').tap()
  await expect(background).toHaveAccessibleDescription('Standard')
  const saved = async () => (await controls.requests('/v1/users/me')).filter(each => each.method === 'PATCH')
  await expect.poll(async () => (await saved()).map(each => each.status)).toEqual([200, 200])
})

test('visitors appear by themselves, those who go unseen do not', async ({ page, controls }) => {
  const script = await builtScript('visitors')
  await signIn(page, controls)
  const mira = await controls.idOf('mira')
  const visit = async (fields: { username: string; hasTavoPlus?: boolean; profileIncognito?: boolean }) => {
    await controls.ask('POST', 'members', fields)
    await controls.as(fields.username, 'POST', `profiles/${mira}/visit`)
  }
  await page.goto('/control/blank')
  await page.evaluate(script)
  const visitors = page.getByRole('region', { name: 'Profile visitors' }).getByRole('button')
  await expect(page.getByText('No visitors yet')).toBeVisible()
  await hearsNews(controls, mira)
  await visit({ username: 'anna' })
  await expect(visitors).toHaveText(['anna'])
  await visit({ username: 'shadow', hasTavoPlus: true, profileIncognito: true })
  await visit({ username: 'boris' })
  await expect(visitors).toHaveText(['boris', 'anna'])
})

test.describe('for people who have not asked for less motion', () => {
  test.use({ ...moving, serviceWorkers: 'allow' })

  test('a live background moves while its page can be seen, and without a network as well', async ({
    page,
    context,
    controls,
  }) => {
    const userId = await controls.idOf('mira')
    await controls.ask('PATCH', `members/${userId}`, { profileLiveBackground: 'AURORA' })
    await signIn(page, controls)
    await openOwn(page)
    const film = page.locator('video[data-shown]')
    await film.waitFor()
    const isPlaying = () => film.evaluate((video: HTMLVideoElement) => !video.paused)
    await button(page, 'Edit profile').tap()
    await expect.poll(isPlaying).toBe(false)
    await button(page, 'Back').tap()
    await expect.poll(isPlaying).toBe(true)

    await page.waitForFunction(() => navigator.serviceWorker.controller !== null)
    await page.reload()
    await film.waitFor()
    const kept = () => page.evaluate(async () => (await (await caches.open('used files')).keys()).length)
    await expect.poll(kept).toBe(2)
    await context.setOffline(true)
    await page.reload()
    await film.waitFor()
    await expect.poll(isPlaying).toBe(true)
  })
})
