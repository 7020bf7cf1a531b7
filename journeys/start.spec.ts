import { expect, signIn, test } from './tavo'
import { nextBuild } from './versions'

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

test('the words of the welcome stay in sight while the mark still rises', async ({ page }) => {
  await page.emulateMedia({ reducedMotion: 'no-preference' })
  await page.addInitScript(() =>
    addEventListener('transitionrun', ({ target }) => {
      // Here the words have come, and the mark still moves.
      for (const each of (target as Element).getAnimations()) {
        each.pause()
        each.currentTime = 600
      }
    }),
  )
  await page.goto('/')
  await expect(page.getByText(welcome.en)).toHaveCSS('opacity', '1')
  await expect(page.getByText(welcome.en)).toBeSeen()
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
    await expect(page.getByRole('alert')).toContainText(
      "The server isn't responding, try again a bit later",
      { timeout: 500 },
    )
  }).toPass()
  await controls.behave()
  await page.clock.fastForward(30_000)
  await expect(page.getByText(welcome.en)).toBeVisible()
})

test('a phone that is busy while it starts does not speak of another window', async ({ page }) => {
  await page.addInitScript(() => {
    const { request } = LockManager.prototype
    LockManager.prototype.request = function (...asked: unknown[]) {
      const answer = Reflect.apply(request, this, asked)
      const busyUntil = performance.now() + (asked[0] === 'active window' ? 800 : 0)
      while (performance.now() < busyUntil);
      return answer
    }
  })
  await page.goto('/')
  const first = page.getByText(new RegExp(`${welcome.en}|Tavo is open in another window`))
  expect(await first.textContent()).toBe(welcome.en)
})

test('who does not want to wait tries again at once', async ({ page, controls }) => {
  await controls.misbehave({ path: '/v1/app-config', times: 1, status: 400 })
  await page.goto('/')
  await page.getByRole('button', { name: 'Retry' }).tap()
  await expect(page.getByText(welcome.en)).toBeVisible()
})

test.describe('once the app is kept on the phone', () => {
  test.use({ serviceWorkers: 'allow' })

  test('a second start needs no network', async ({ page, context }) => {
    await page.goto('/')
    await expect(page.getByText(welcome.en)).toBeVisible()
    await page.evaluate(() => navigator.serviceWorker.ready.then(() => undefined))
    await context.setOffline(true)
    await page.reload()
    await expect(page.getByText(welcome.en)).toBeVisible()
    // Files that few people need were not copied, and nobody reports that as a failure.
    const ask = () => fetch('/assets/rare.js').catch(() => 'out of reach')
    expect(await page.evaluate(ask)).toBe('out of reach')
  })

  test('a copy that loses its line goes on once that is back', async ({ page, context }) => {
    const worker = context.waitForEvent('serviceworker')
    await page.goto('/')
    await worker
    await context.setOffline(true)
    const isInstalling = async () => (await navigator.serviceWorker.getRegistration())?.installing != null
    await expect.poll(() => page.evaluate(isInstalling)).toBe(false)
    await context.setOffline(false)
    await page.evaluate(() => navigator.serviceWorker.ready.then(() => undefined))
  })

  test('no page shows the app within itself, whoever gives it out', async ({ browser, baseURL }) => {
    const phone = await browser.newContext({ baseURL: baseURL!, serviceWorkers: 'allow' })
    const page = await phone.newPage()
    await page.goto('/')
    const inner = async () => {
      await page.evaluate(() => {
        document.body.append(Object.assign(document.createElement('iframe'), { src: '/welcome' }))
      })
      return page.frames().at(-1)!
    }
    const ofService = await inner()
    await expect.poll(() => ofService.url()).toBe('chrome-error://chromewebdata/')
    await page.evaluate(() => navigator.serviceWorker.ready.then(() => undefined))
    const ofPhone = await inner()
    await expect.poll(() => ofPhone.url()).toBe('chrome-error://chromewebdata/')
    await phone.close()
  })

  test('a page that opens the app keeps no hand on its window, whoever gives it out', async ({
    page,
    context,
    baseURL,
  }) => {
    await page.goto(`${baseURL!.replace('127.0.0.1', 'localhost')}/control/blank`)
    for (const _ of ['the service', 'the phone']) {
      const [app, hand] = await Promise.all([
        context.waitForEvent('page'),
        page.evaluateHandle(address => window.open(address), baseURL!),
      ])
      await expect(app.getByText(welcome.en)).toBeVisible()
      expect(await hand.evaluate(opened => opened!.closed)).toBe(true)
      await app.evaluate(() => navigator.serviceWorker.ready.then(() => undefined))
      await app.close()
    }
  })

  test('screens are read before anybody opens them', async ({ page }) => {
    await page.goto('/')
    const read = () => performance.getEntriesByType('resource').map(({ name }) => name)
    await expect
      .poll(async () => (await page.evaluate(read)).join())
      .toMatch(/invite_code_screen.*settings_screen/)
  })
})

test('an outdated app leads to the update, also when it has never started before', async ({
  page,
  controls,
}) => {
  const next = nextBuild()
  await controls.configure({ updates: { minVersion: next.versionName } })
  await page.goto('/')
  await expect(page.getByRole('heading', { name: 'Please update the app' })).toBeVisible()
  await expect(page.getByText('the new one is about to come out')).toBeVisible()

  await controls.ask('POST', 'releases', next)
  await page.getByRole('button', { name: 'Check again' }).tap()
  await page.getByRole('button', { name: 'Update' }).tap()
  await expect(page.getByText(welcome.en)).toBeVisible()
})

test('an outdated app that the service takes again goes on', async ({ page, controls }) => {
  await signIn(page, controls)
  await page.goto('/settings')
  await controls.configure({ updates: { minVersion: nextBuild().versionName } })
  await page.reload()
  await expect(page.getByText('the new one is about to come out')).toBeVisible()
  await controls.configure({ updates: { minVersion: '0.7.0' } })
  await page.getByRole('button', { name: 'Check again' }).tap()
  await expect(page.getByRole('heading', { name: 'Settings' })).toBeVisible()
})

test('a browser that refuses storage is asked for it, and again', async ({ browser, baseURL }) => {
  const phone = await browser.newContext({ baseURL: baseURL! })
  const page = await phone.newPage()
  await page.addInitScript(() => {
    const open = indexedDB.open.bind(indexedDB)
    IDBFactory.prototype.open = (...database) => {
      if (document.title !== 'allowed') throw new DOMException('storage is off', 'SecurityError')
      return open(...database)
    }
  })
  await page.goto('/')
  await expect(page.getByText("Tavo can't read its data on this device")).toBeVisible()
  // Within one task, since the app also tries again by itself.
  await page.getByRole('button', { name: 'Retry' }).evaluate((retry: HTMLElement) => {
    document.title = 'allowed'
    retry.click()
  })
  await expect(page.getByText(welcome.en)).toBeVisible()
  await phone.close()
})

test('without a network and before the copy is complete, trying again keeps the app', async ({
  browser,
  baseURL,
}) => {
  const phone = await browser.newContext({ baseURL: baseURL! })
  const page = await phone.newPage()
  await page.goto('/')
  await expect(page.getByText(welcome.en)).toBeVisible()
  await phone.setOffline(true)
  await page.getByRole('button', { name: 'Enter invitation code' }).tap()
  await page.getByRole('button', { name: 'Retry' }).tap()
  await expect(page.getByRole('button', { name: 'Retry' })).toBeEnabled()
  await phone.setOffline(false)
  await expect(page.getByRole('textbox'), 'it comes by itself').toBeVisible()
  await phone.close()
})

test('the page runs no scripts but its own', async ({ browser, baseURL }) => {
  const phone = await browser.newContext({ baseURL: baseURL! })
  const page = await phone.newPage()
  await page.goto('/')
  const ran = await page.evaluate(async () => {
    const script = document.createElement('script')
    script.textContent = 'document.title = "foreign"'
    document.body.append(script)
    const frame = document.createElement('p')
    frame.innerHTML = '<img src="data:," onerror="document.title = \'foreign\'">'
    document.body.append(frame)
    await new Promise(resolve => frame.querySelector('img')!.addEventListener('error', resolve))
    return document.title
  })
  expect(ran).toBe('Tavo')
  await phone.close()
})

test('the strip of a lost line is really seen, and moves the page by its own line only', async ({
  page,
  controls,
}) => {
  const devtools = await page.context().newCDPSession(page)
  await devtools.send('Emulation.setSafeAreaInsetsOverride', { insets: { top: 47 } })
  await signIn(page, controls)
  await page.getByRole('button', { name: 'Profile', exact: true }).tap()
  const menu = page.getByRole('button', { name: 'Menu' })
  const place = async () => (await menu.boundingBox())!.y
  await menu.waitFor()
  const before = await place()
  await controls.ask('POST', 'sockets', { refuse: 99, cut: true })
  const strip = page.getByText('Connecting…')
  await strip.waitFor()
  await page.waitForFunction(() => !document.getAnimations().some(each => each instanceof CSSTransition))
  await expect(strip).toBeSeen()
  expect((await place()) - before).toBeGreaterThan(15)
  expect((await place()) - before).toBeLessThan(40)
})
