import { expect, test } from './tavo'

const welcome = { en: 'Connect and share your moments', ru: 'Общайтесь и делитесь моментами' }

for (const [locale, text] of [
  ['en-GB', welcome.en],
  ['ru-RU', welcome.ru],
  ['de-DE', welcome.en],
] as const)
  test(`a phone set to ${locale} reads the welcome in its language, or in English`, async ({
    browser,
    baseURL,
  }) => {
    const context = await browser.newContext({ locale, baseURL: baseURL! })
    const page = await context.newPage()
    await page.goto('/')
    await expect(page.getByText(text)).toBeVisible()
    await expect(page.locator('html')).toHaveAttribute('lang', text === welcome.ru ? 'ru' : 'en')
    await context.close()
  })

test('a first start while the service is down says why, and goes on by itself', async ({
  page,
  controls,
}) => {
  await page.clock.install()
  await controls.misbehave({ path: '/v1/app-config', times: 100, status: 503 })
  await page.goto('/')
  await expect(async () => {
    await page.clock.fastForward(10_000)
    await expect(page.getByRole('alert')).toContainText("The server isn't responding, try again a bit later")
  }).toPass()
  await controls.behave()
  await page.clock.fastForward(30_000)
  await expect(page.getByText(welcome.en)).toBeVisible()
})

test('who does not want to wait tries again at once', async ({ page, controls }) => {
  await controls.misbehave({ path: '/v1/app-config', times: 1, status: 400 })
  await page.goto('/')
  await page.getByRole('button', { name: 'Retry' }).tap()
  await expect(page.getByText(welcome.en)).toBeVisible()
})

test('a second start needs no network', async ({ page, context }) => {
  await page.goto('/')
  await expect(page.getByText(welcome.en)).toBeVisible()
  await page.evaluate(() => navigator.serviceWorker.ready.then(() => undefined))
  await context.setOffline(true)
  await page.reload()
  await expect(page.getByText(welcome.en)).toBeVisible()
})

test('an outdated app offers the update, also when it has never started before', async ({
  page,
  controls,
}) => {
  await controls.configure({ updates: { minVersion: '0.8.0' } })
  await page.goto('/')
  await expect(page.getByRole('heading', { name: 'Please update the app' })).toBeVisible()
  await expect(page.getByText('the new one is about to come out')).toBeVisible()

  // The new version comes out: its page names other scripts.
  await page.route('/', async route => {
    const answer = await route.fetch()
    await route.fulfill({
      response: answer,
      body: (await answer.text()).replace(/index-[\w-]+\.js/, 'index-new.js'),
    })
  })
  await page.getByRole('button', { name: 'Check again' }).tap()
  await expect(page.getByRole('button', { name: 'Update' })).toBeVisible()

  await page.unroute('/')
  await controls.configure({ updates: { minVersion: '0.7.0' } })
  await page.getByRole('button', { name: 'Update' }).tap()
  await expect(page.getByText(welcome.en)).toBeVisible()
})
