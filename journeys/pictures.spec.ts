import { flatWebp } from './flat_pictures'
import { expect, signIn, test } from './tavo'

test.describe('once pictures are kept on the phone', () => {
  test.use({ serviceWorkers: 'allow' })

  test('a picture that was shown is not loaded again, and leaves the phone with its account', async ({
    page,
    controls,
  }) => {
    await signIn(page, controls)
    await page.evaluate(() => navigator.serviceWorker.ready.then(() => undefined))
    const openHome = async () => {
      await page.reload()
      await page.getByRole('navigation').getByRole('button', { name: 'Home' }).tap()
      await expect(page.getByRole('article').locator('img[data-shown]').first()).toBeVisible()
    }
    const albums = () =>
      page.evaluate(async () => (await caches.keys()).filter(name => name.startsWith('pictures of')))
    const kept = async () => {
      const [album] = await albums()
      if (album === undefined) return []
      return page.evaluate(
        async name => (await (await caches.open(name)).keys()).map(({ url }) => new URL(url).pathname),
        album,
      )
    }

    await openHome()
    await expect.poll(async () => (await kept()).length).toBeGreaterThan(0)
    const shown = await kept()
    await controls.ask('DELETE', 'requests')
    // From now on every address has another signature.
    await controls.ask('PUT', 'media', { lifeSeconds: 7200 })
    await openHome()
    const loaded = await controls.requests('/media/*')
    expect(loaded.filter(({ path }) => shown.includes(path))).toEqual([])

    await page.goto('/settings')
    await page.getByRole('button', { name: 'Sign out', exact: true }).tap()
    await page.getByRole('alertdialog').getByRole('button', { name: 'Sign out' }).tap()
    await expect.poll(albums).toEqual([])
  })
})

test.describe('after an hour in the background', () => {
  test('faces and photos get new addresses, with one request for each', async ({ page, controls }) => {
    let goOn = () => {}
    const hour = new Promise<void>(resolve => {
      goOn = resolve
    })
    await page.route('**/media/**', async route => {
      await hour
      await route.continue()
    })
    await signIn(page, controls)
    await page.getByRole('navigation').getByRole('button', { name: 'Home' }).tap()
    const post = page.getByRole('article').first()
    const tray = page.getByRole('region', { name: 'Stories' })
    await expect(post).toBeVisible()
    await expect(tray.locator('img').nth(2)).toBeAttached()
    await controls.ask('DELETE', 'requests')
    await controls.ask('POST', 'media/expire')
    goOn()

    await expect(post.locator('header img[data-shown]')).toBeVisible()
    await expect(post.locator('img[data-shown]').nth(1)).toBeVisible()
    await expect(tray.locator('img:not([data-shown])')).toHaveCount(0)
    const renewals = [
      ...(await controls.requests('/v1/profiles/*')),
      ...(await controls.requests('/v1/media/*')),
    ]
    expect(renewals.length).toBeGreaterThan(2)
    expect(new Set(renewals.map(({ path }) => path)).size).toBe(renewals.length)
  })
})

test('the picture of a stream stays until its next one is there', async ({ page, controls }) => {
  await controls.configure({ live: { preview: { intervalMs: 1000, maxSide: 640, maxBytes: 200_000 } } })
  await signIn(page, controls)
  let isNext = false
  let arrive = () => {}
  const arrival = new Promise<void>(resolve => (arrive = resolve))
  await page.route('**/v1/live/discover', async route => {
    const answer = await route.fetch()
    const [first, ...others] = await answer.json()
    const preview = { ...first.preview, url: first.preview.url.replace('?', '/next?') }
    await route.fulfill({ response: answer, json: [isNext ? { ...first, preview } : first, ...others] })
  })
  await page.route('**/next?*', async route => {
    await arrival
    await route.fulfill({ path: 'public/icons/icon-192.png' })
  })
  await page.getByRole('navigation').getByRole('button', { name: 'LIVE' }).tap()
  const pictures = page.getByRole('listitem').first().locator('img[src*="/media/"]')
  await expect(pictures).toHaveCSS('opacity', '1')
  isNext = true
  await expect(pictures).toHaveCount(2)
  await expect(pictures.first()).toHaveCSS('opacity', '1')
  arrive()
  await expect(pictures).toHaveCount(1)
  await expect(pictures).toHaveAttribute('src', /next/)
})

test('a picture that no phone can hold is drawn nowhere', async ({ page, controls }) => {
  const body = flatWebp({ width: 7120, height: 7120 })
  await page.route('**/media/**', route => route.fulfill({ contentType: 'image/webp', body }))
  await signIn(page, controls)
  await page.getByRole('navigation').getByRole('button', { name: 'Home' }).tap()
  const pictures = page.locator('img[src*="/media/"]')
  const opacities = () =>
    pictures.evaluateAll((all: HTMLImageElement[]) =>
      all
        .filter(each => each.isConnected && each.naturalWidth > 7000)
        .map(each => getComputedStyle(each).opacity),
    )
  await expect.poll(async () => (await opacities()).length).toBeGreaterThan(5)
  expect(new Set(await opacities())).toEqual(new Set(['0']))
  // A post says that its photo is missing, and asks whether to try again.
  await expect(page.getByRole('button', { name: 'Load the picture again' }).first()).toBeSeen()
})
