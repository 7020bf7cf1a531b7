// Phones take the graphics away from an app that is not in front, and with them all that was drawn there.
import type { Page } from '@playwright/test'
import { coloursAt, type Place } from './colours_at'
import { takeSidewaysPhoto } from './sideways_photo'
import { expect, signIn, standsStill, test } from './tavo'

// Canvases on a graphics card, as phones have them.
const args = ['--ignore-gpu-blocklist', '--use-angle=swiftshader', '--enable-unsafe-swiftshader']
test.use({ launchOptions: { executablePath: process.env.CHROMIUM ?? 'chromium', args } })

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })

test('a photo and the words on it outlive the loss of the graphics, also when it is shared', async ({
  page,
  controls,
  browser,
}) => {
  await signIn(page, controls)
  await page.goto('/posts/new')
  const chooser = page.waitForEvent('filechooser')
  await button(page, 'Add photos or videos').tap()
  await button(page, 'Gallery').tap()
  const buffer = Buffer.from(await page.evaluate(takeSidewaysPhoto))
  await (await chooser).setFiles({ name: 'IMG_0001.jpg', mimeType: 'image/jpeg', buffer })
  await button(page, 'Text').tap()
  await page.getByLabel('Enter text').fill('▉▉▉')
  await button(page, 'Done').tap()
  const editor = page.getByRole('img', { name: 'Photo or video' })
  await standsStill(editor)
  const places: readonly Place[] = [
    [0.9, 0.5],
    [0.5, 0.5],
  ]
  const seen = await coloursAt(editor, places)
  const close = (value: number) => expect.closeTo(value, -2)
  const same = seen.map(({ red, green, blue }) => ({
    red: close(red),
    green: close(green),
    blue: close(blue),
  }))
  expect(seen[1], 'the words are black').toEqual({ red: close(0), green: close(0), blue: close(0) })

  await (await browser.newBrowserCDPSession()).send('Browser.crashGpuProcess')
  await expect(async () => expect(await coloursAt(editor, places)).toEqual(same)).toPass()
  await button(page, 'Done').tap()
  const made = page.getByRole('img', { name: 'Photo', exact: true })
  await standsStill(made)
  expect(await coloursAt(made, places)).toEqual(same)
})
