import type { Page } from '@playwright/test'
import { expect, signIn, test } from './tavo'

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })
const message = (page: Page) => page.getByRole('status').getByRole('paragraph')

async function choosePhoto(page: Page) {
  const chooser = page.waitForEvent('filechooser')
  await button(page, 'Choose from gallery').tap()
  await (await chooser).setFiles('service/content/portraits/01.webp')
}

test('who left the page at once still hears that the service refused', async ({ page, controls }) => {
  await signIn(page, controls)
  await button(page, 'Profile').tap()
  await button(page, 'Menu').tap()
  await button(page, 'Settings').tap()
  await controls.misbehave({ path: '/v1/privacy', status: 403, delayMs: 1500 })
  await page.getByRole('switch', { name: 'Private account' }).tap()
  await button(page, 'Back').tap()
  await button(page, 'Home').tap()
  await expect(page.getByRole('switch')).toHaveCount(0)
  await expect(message(page)).toContainText('Access denied')
})

test('a newcomer goes on while the first photo waits for its line', async ({ page, controls }) => {
  await controls.ask('POST', 'members', { username: 'anna' })
  await signIn(page, controls, 'anna')
  await page.goto('/signup/photo')
  await controls.misbehave({ path: '/media/*', method: 'PUT', times: 100, drop: 'before' })
  await choosePhoto(page)
  await button(page, 'Done').tap()
  await expect(page.locator('[aria-busy=true]')).toBeVisible()
  await button(page, 'Continue').tap()
  await button(page, 'Profile').tap()
  await controls.behave()
  await expect(button(page, 'Zoom photo')).toBeVisible()
})

test('what needs a file that cannot be loaded does not end in silence', async ({
  browser,
  baseURL,
  controls,
}) => {
  // A page without the check for failures, which are reported here with good reason.
  const phone = await browser.newContext({ baseURL: baseURL! })
  const page = await phone.newPage()
  await page.route(/\/assets\/(account_sheet|darkroom)-/, route => route.abort())
  await signIn(page, controls)
  await button(page, 'Home').tap()
  await button(page, 'Accounts').tap()
  const sheet = page.getByRole('dialog')
  await expect(sheet.getByRole('alert')).toContainText("couldn't be loaded")
  await page.goBack()
  await expect(sheet).toHaveCount(0)

  await button(page, 'Profile').tap()
  await button(page, 'Change photo').tap()
  await choosePhoto(page)
  await expect(message(page)).toHaveText("Can't reach the server")
  await phone.close()
})
