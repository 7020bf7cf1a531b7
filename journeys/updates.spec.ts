import type { Page } from '@playwright/test'
import { see } from './fake_shade'
import { Controls, expect, signIn, test } from './tavo'
import { nextBuild } from './versions'

test.use({ serviceWorkers: 'allow' })

const next = nextBuild()
/** What marks the files of the next build. */
const itsFiles = `/assets/${next.versionCode}-`
const nameOf = ({ versionName, versionCode }: typeof next) => `${versionName}+${versionCode}`

const buildOf = (page: Page) =>
  page
    .evaluate(() => document.querySelector<HTMLMetaElement>('meta[name=build]')?.content)
    // The page is just being loaded.
    .catch(() => undefined)

/** The app is on the phone, and a newer one is out. */
async function meetUpdate(page: Page, controls: Controls, kind = {}) {
  await signIn(page, controls)
  await page.evaluate(() => navigator.serviceWorker.ready.then(() => undefined))
  await controls.ask('POST', 'releases', { ...next, ...kind })
  await page.reload()
}

/** Every file of the newer build is on the phone. */
async function isCopied(itsFiles: string) {
  for (const name of await caches.keys()) {
    const build = await caches.open(name)
    const list = await (await build.match('/files'))?.json()
    if (!list?.files.some(({ path }: { path: string }) => path.startsWith(itsFiles))) continue
    // The folder holds two more: the list itself, and the release.
    return (await build.keys()).length === list.files.length + 2
  }
  return false
}

async function install(page: Page, version = next.versionName) {
  const question = page.getByRole('alertdialog', { name: `Version ${version} is out` })
  await question.getByRole('button', { name: 'Install' }).tap()
  await expect.poll(() => buildOf(page)).toContain(version)
}

/** Sets the worker's clock ahead: a build that was left at once is not to blame, since it had no time to start. */
const letTimePass = (page: Page) =>
  page
    .context()
    .serviceWorkers()[0]!
    .evaluate(() => {
      const { now } = Date
      Date.now = () => now() + 60_000
    })

test('an update comes in during a conversation, and waits until everything is said', async ({
  page,
  controls,
}) => {
  await controls.misbehave({ path: `${itsFiles}*`, delayMs: 600_000 })
  await meetUpdate(page, controls)
  await page.getByRole('button', { name: 'Update' }).tap()
  await page.getByText('Downloading the update').waitFor()
  await page.getByRole('button', { name: 'Home' }).tap()
  await page.getByRole('button', { name: /^Messages/ }).tap()
  await page.getByRole('button', { name: 'Tom Hale' }).tap()
  const field = page.getByRole('textbox', { name: 'Message…' })
  await field.fill('Half a sentence')
  await controls.behave()
  await expect.poll(() => page.evaluate(isCopied, itsFiles)).toBe(true)
  // Whoever has been away from the app is not asked to install, however late it notices their return.
  await see(page, 'hidden')
  await see(page, 'visible')
  await page.getByRole('button', { name: 'Send', exact: true }).tap()
  await field.fill('And half of another')

  await page.getByRole('button', { name: 'Back' }).tap()
  await page.getByRole('button', { name: 'Back' }).tap()
  await page.getByRole('button', { name: 'Install' }).first().tap()
  await install(page)
  await page.getByRole('button', { name: /^Messages/ }).tap()
  await expect(page.getByText('You: Half a sentence')).toBeVisible()
  await page.getByRole('button', { name: 'Tom Hale' }).tap()
  await expect(field).toHaveValue('And half of another')
})

test('a new build that cannot start gives way to the old one, and somebody hears of it', async ({
  browser,
  controls,
}) => {
  const phone = await browser.newContext({ serviceWorkers: 'allow' })
  const page = await phone.newPage()
  await meetUpdate(page, controls, { broken: true })
  await page.getByRole('button', { name: 'Update' }).tap()
  await install(page)
  await letTimePass(page)
  await page.reload()
  expect(await buildOf(page)).toBe(nameOf(next))
  await letTimePass(page)
  const report = page.waitForEvent('console', message =>
    message.text().includes(`${next.versionName} did not start`),
  )
  await page.reload()
  await page.getByRole('navigation').waitFor()
  expect(await buildOf(page)).toBe(nameOf(nextBuild(0)))
  await report
  await phone.close()
})

test('who types "localhost" instead of the printed address sees all pictures, and gets updates', async ({
  page,
  controls,
}) => {
  await meetUpdate(page, new Controls(controls.address.replace('127.0.0.1', 'localhost')))
  await page.getByRole('button', { name: 'Update' }).tap()
  await install(page)
  const face = page.locator('article img').first()
  await expect.poll(() => face.evaluate((each: HTMLImageElement) => each.naturalWidth)).toBeGreaterThan(0)
})

/** Seen pictures take all the room that a phone has. */
async function fill(page: Page, left: number) {
  const see = async () => {
    const name = (await caches.keys()).find(each => each.startsWith('pictures of'))
    const album = name && (await caches.open(name))
    // The worker looks at the first one, and that would take its room until the worker's memory is tidied.
    if (!album || (await album.keys()).length === 0) return 0
    await album.put('/seen.jpg', new Response(new Uint8Array(4_000_000)))
    return (await navigator.storage.estimate()).usage!
  }
  let usage = 0
  await expect.poll(async () => (usage = await page.evaluate(see))).toBeGreaterThan(0)
  const phone = await page.context().newCDPSession(page)
  const { origin } = new URL(page.url())
  const quotaSize = usage + left
  await phone.send('Storage.overrideQuotaForOrigin', { origin, quotaSize })
  // Chromium tells everybody of much room, and other browsers the truth.
  await page.addInitScript(quota => {
    const estimate = navigator.storage.estimate.bind(navigator.storage)
    StorageManager.prototype.estimate = async () => ({ ...(await estimate()), quota })
  }, quotaSize)
}

for (const [lacking, left] of [
  ['its files', 200_000],
  ['its first start', 2_400_000],
] as const)
  test(`an update without which nothing works finds room on a full phone for ${lacking}`, async ({
    page,
    controls,
  }) => {
    await signIn(page, controls)
    await page.evaluate(() => navigator.serviceWorker.ready.then(() => undefined))
    await page.reload()
    await fill(page, left)
    await controls.ask('POST', 'releases', next)
    await controls.configure({ updates: { minVersion: next.versionName } })
    await page.reload()
    await page.getByRole('button', { name: 'Update', exact: true }).tap()
    await expect.poll(() => buildOf(page)).toContain(next.versionName)
    await expect(page.getByRole('navigation')).toBeVisible()
  })

test('a post that is being written outlasts an update that the service requires, and is shared once', async ({
  page,
  controls,
}) => {
  const button = (name: string) => page.getByRole('button', { name, exact: true })
  const caption = page.getByRole('textbox', { name: 'Write a caption…' })
  await signIn(page, controls)
  await page.evaluate(() => navigator.serviceWorker.ready.then(() => undefined))
  await page.goto('/posts/new')
  await button('Add photos or videos').tap()
  const chooser = page.waitForEvent('filechooser')
  await button('Gallery').tap()
  await (await chooser).setFiles('service/content/photos/coffee.webp')
  await button('Done').tap()
  await caption.fill('Twenty minutes of thinking')

  await controls.ask('POST', 'releases', next)
  await controls.configure({ updates: { minVersion: next.versionName } })
  // People are asked for, and the service refuses that, unless it has refused something else already.
  const search = async () => {
    await button('Tag people').tap({ timeout: 5_000 })
    await page.getByRole('searchbox').fill('tom', { timeout: 5_000 })
  }
  await search().catch(() => {})
  await button('Update').tap()
  await expect.poll(() => buildOf(page)).toContain(next.versionName)
  await expect(caption).toHaveValue('Twenty minutes of thinking')
  await button('Share').tap()
  await page.getByText('Your post has been shared').waitFor()
  await page.goto('/posts/new')
  await expect(button('Share')).toBeDisabled()
  await expect(caption).toHaveValue('')
})

test('what is being changed in a post when an update is required stands in the form afterwards', async ({
  page,
  controls,
}) => {
  const caption = page.getByRole('textbox', { name: 'Write a caption…' })
  await signIn(page, controls)
  await page.evaluate(() => navigator.serviceWorker.ready.then(() => undefined))
  const { id } = await controls.as('mira', 'GET', 'users/me')
  const { items } = await controls.as('mira', 'GET', `users/${id}/posts`)
  const post = `posts/${items[0].id}`
  await page.goto(`/${post}/edit`)
  await caption.fill('Twenty minutes of thinking')
  await controls.ask('POST', 'releases', next)
  await controls.configure({ updates: { minVersion: next.versionName } })
  await controls.ask('POST', 'sockets', { cut: true })
  await page.getByRole('button', { name: 'Update', exact: true }).tap()
  await expect.poll(() => buildOf(page)).toContain(next.versionName)
  await expect(caption).toHaveValue('Twenty minutes of thinking')
  await page.getByRole('button', { name: 'Done' }).tap()
  await expect
    .poll(async () => (await controls.as('mira', 'GET', post)).caption)
    .toBe('Twenty minutes of thinking')
})

test('a half-edited profile outlasts an update that the service requires', async ({ page, controls }) => {
  const bio = page.getByRole('textbox', { name: 'Bio' })
  await signIn(page, controls)
  await page.evaluate(() => navigator.serviceWorker.ready.then(() => undefined))
  await page.goto('/me/edit')
  await bio.fill('Half of it')
  await controls.ask('POST', 'releases', next)
  await controls.configure({ updates: { minVersion: next.versionName } })
  await controls.ask('POST', 'sockets', { cut: true })
  await page.getByRole('button', { name: 'Update', exact: true }).tap()
  await expect.poll(() => buildOf(page)).toContain(next.versionName)
  await expect(bio).toHaveValue('Half of it')
  await page.getByRole('button', { name: 'Done' }).tap()
  await expect.poll(async () => (await controls.as('mira', 'GET', 'users/me')).bio).toBe('Half of it')
})

test('what is open in the editor when an update is required is in the post afterwards, with all that was done', async ({
  page,
  controls,
}) => {
  const button = (name: string) => page.getByRole('button', { name, exact: true })
  await signIn(page, controls)
  await page.evaluate(() => navigator.serviceWorker.ready.then(() => undefined))
  await page.goto('/posts/new')
  await button('Add photos or videos').tap()
  const chooser = page.waitForEvent('filechooser')
  await button('Gallery').tap()
  // An upright film, and a photo that waits for its turn in the editor.
  await (await chooser).setFiles(['service/content/clips/campfire.mp4', 'service/content/photos/camper.webp'])
  await button('Crop/ Rotate').tap()
  await button('Rotate').tap()

  await controls.ask('POST', 'releases', next)
  await controls.configure({ updates: { minVersion: next.versionName } })
  // Back on the line, the app asks for what it has missed, and hears that it is too old.
  await controls.ask('POST', 'sockets', { cut: true })
  await button('Update').tap()
  await expect.poll(() => buildOf(page)).toContain(next.versionName)
  await button('Share').tap()
  await page.getByText('Your post has been shared').waitFor()
  const { items } = await controls.as('mira', 'GET', 'feed/following')
  expect(items[0].media).toMatchObject([{ kind: 'VIDEO', width: 960, height: 540 }, { kind: 'IMAGE' }])
})

test('who misses a part of an older build that its server has no more is offered the newer one', async ({
  page,
  controls,
}) => {
  const button = (name: string | RegExp) => page.getByRole('button', { name })
  await signIn(page, controls)
  await page.evaluate(() => navigator.serviceWorker.ready.then(() => undefined))
  await controls.ask('POST', 'releases', next)
  await button('Home').tap()
  await button(/^Messages/).tap()
  await button('Tom Hale').tap()
  await button('Voice call').tap()
  const offer = page.getByText('This part of Tavo needs the new version')
  await offer.waitFor()

  await page.goto('/posts/new')
  await button('Add photos or videos').tap()
  const chooser = page.waitForEvent('filechooser')
  await button('Gallery').tap()
  await (await chooser).setFiles('service/content/clips/campfire.mp4')
  await offer.waitFor()

  await page.goto('/settings')
  await button(/^Open source licenses$/).tap()
  await button(/^Update$/).tap()
  await install(page)
  await expect(page.getByText('emojibase-data')).toBeVisible()
})

test('an update that the next one has overtaken gives way to it, in all windows, and its worker follows', async ({
  page,
  context,
  controls,
}) => {
  await signIn(page, controls)
  await page.evaluate(() => navigator.serviceWorker.ready.then(() => undefined))
  const overtaking = nextBuild(2)
  const other = await context.newPage()
  await other.goto(controls.address)
  await other.getByText('another window').waitFor()

  await controls.misbehave({ path: `${itsFiles}*`, delayMs: 600_000 })
  await controls.ask('POST', 'releases', next)
  await page.reload()
  await page.getByRole('button', { name: 'Update' }).tap()
  await page.getByText('Downloading the update').waitFor()
  await controls.ask('POST', 'releases', overtaking)
  await controls.behave()
  await install(page, overtaking.versionName)
  await expect.poll(() => buildOf(other)).toBe(nameOf(overtaking))
  expect(await buildOf(page)).toBe(nameOf(overtaking))

  await page.close()
  await other.close()
  const later = await context.newPage()
  const hasFollowed = () => navigator.serviceWorker.getRegistration().then(found => found!.waiting === null)
  // The browser lets a worker follow a moment after the last page has gone, and not while the next one is there already. Now
  // and then, a page that is asked for in that moment never comes.
  await expect(async () => {
    await later.goto('about:blank')
    await later.goto(controls.address, { timeout: 20_000 })
    expect(await later.evaluate(hasFollowed)).toBe(true)
  }).toPass()
  await later.getByRole('navigation').waitFor()
  expect(await buildOf(later)).toBe(nameOf(overtaking))
})
