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
