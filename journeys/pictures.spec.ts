import { expect, signIn, test } from './tavo'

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
