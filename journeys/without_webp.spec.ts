// What members of iPhones meet: their browser writes no WebP, and what does it instead is a file that has to come first.
import type { Page } from '@playwright/test'
import { expect, signIn, test } from './tavo'

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })

/** As in Safari, a canvas gives a PNG without a word, in what works on photos. */
function writeNoWebp() {
  const forget = `const write = OffscreenCanvas.prototype.convertToBlob
    OffscreenCanvas.prototype.convertToBlob = function (options) {
      return write.call(this, options.type === 'image/webp' ? { type: 'image/png' } : options)
    }`
  window.Worker = class extends Worker {
    constructor(address: string | URL, options?: WorkerOptions) {
      const url = new URL(address)
      const scripts = [`data:text/javascript,${encodeURIComponent(forget)}`, url.href]
      const script = new Blob(
        scripts.map(each => `import ${JSON.stringify(each)};`),
        { type: 'text/javascript' },
      )
      super(url.pathname.includes('darkroom') ? URL.createObjectURL(script) : url, options)
    }
  }
}

async function pick(page: Page, name: string) {
  const chooser = page.waitForEvent('filechooser')
  await button(page, name).tap()
  await (await chooser).setFiles('service/content/photos/coffee.webp')
}

test.use({ bypassCSP: true })
test.beforeEach(({ page }) => page.addInitScript(writeNoWebp))

test('a photo waits for a file that was lost on the way: in its message, and in the editor', async ({
  page,
  controls,
}) => {
  await signIn(page, controls)
  await page.goto('/chats')
  await page.getByRole('button', { name: 'Tom Hale' }).tap()
  const loseFile = () => page.route('**/*.wasm', route => route.abort(), { times: 1 })
  await loseFile()
  const lost = page.waitForEvent('requestfailed', request => request.url().endsWith('.wasm'))
  await pick(page, 'Send a photo from gallery')
  await lost
  // Back on the line, the app sends what has waited.
  await controls.ask('POST', 'sockets', { cut: true })
  await expect(button(page, 'Open photo')).toBeVisible()

  await page.goto('/posts/new')
  await button(page, 'Add photos or videos').tap()
  await loseFile()
  await pick(page, 'Gallery')
  await button(page, 'Done').tap()
  await expect(page.getByText("Can't reach the server")).toBeVisible()
  await button(page, 'Done').tap()
  await expect(page.getByRole('img', { name: 'Photo', exact: true })).toBeVisible()
})

test.describe(() => {
  test.use({ serviceWorkers: 'allow' })

  test('who has had the app for a minute makes a post without a network', async ({ page, controls }) => {
    await signIn(page, controls)
    const hasWriter = async () => {
      const files = await Promise.all(
        (await caches.keys()).map(async name => (await caches.open(name)).keys()),
      )
      return files.flat().some(({ url }) => url.endsWith('.wasm'))
    }
    await expect.poll(() => page.evaluate(hasWriter)).toBe(true)
    await page.context().setOffline(true)
    await page.goto('/posts/new')
    await button(page, 'Add photos or videos').tap()
    await pick(page, 'Gallery')
    await button(page, 'Done').tap()
    await button(page, 'Share').tap()
    await page.context().setOffline(false)
    await expect(page.getByText('Your post has been shared')).toBeVisible()
  })
})
