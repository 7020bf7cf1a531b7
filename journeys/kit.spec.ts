// What every form and every message can rely on, tried on a small app of its own (pages/kit.tsx).
import { test as base, expect } from '@playwright/test'
import { servePage } from './pages/serve'

const test = base.extend<object, { url: string }>({
  url: [
    // biome-ignore lint/correctness/noEmptyPattern: Playwright reads the names of needed fixtures from it.
    async ({}, use) => {
      const server = await servePage('kit')
      await use(server.url)
      await server.stop()
    },
    { scope: 'worker' },
  ],
  page: async ({ page, url }, use) => {
    await page.goto(url)
    await use(page)
  },
})

test('changes are not lost without a question', async ({ page }) => {
  const form = page.getByRole('heading', { name: 'Form' })
  const question = page.getByRole('alertdialog', { name: 'Discard changes?' })
  const back = page.getByRole('button', { name: 'Back' })

  await page.getByRole('button', { name: 'Edit' }).tap()
  await back.tap()
  await expect(form).toHaveCount(0)

  await page.getByRole('button', { name: 'Edit' }).tap()
  await page.getByLabel('Name').fill('Maria')
  await back.tap()
  await question.getByRole('button', { name: 'Keep editing' }).tap()
  await expect(question).toHaveCount(0)
  await expect(page.getByLabel('Name')).toHaveValue('Maria')

  await page.getByRole('switch', { name: 'Saving' }).tap()
  await back.tap()
  await page.keyboard.press('Escape')
  await expect(question).toHaveCount(0)
  await expect(form).toBeVisible()
  await page.getByRole('switch', { name: 'Saving' }).tap()

  // The phone's Back asks as the button does, and a second Back answers no.
  await page.keyboard.press('Escape')
  await expect(question).toBeVisible()
  await page.keyboard.press('Escape')
  await expect(question).toHaveCount(0)
  await page.keyboard.press('Escape')
  await question.getByRole('button', { name: 'Discard' }).tap()
  await expect(form).toHaveCount(0)
})

test('a message goes with a flick, and leaves the screen below usable', async ({ page }) => {
  await page.getByRole('button', { name: 'Save' }).tap()
  const message = page.getByRole('status').getByText('Saved')
  await expect(message).toBeVisible()
  const { x, y } = (await message.boundingBox())!
  const devtools = await page.context().newCDPSession(page)
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', touchPoints: { x: number; y: number }[]) =>
    devtools.send('Input.dispatchTouchEvent', { type, touchPoints })
  await touch('touchStart', [{ x: x + 50, y: y + 20 }])
  for (let dx = 0; dx <= 100; dx += 10) await touch('touchMove', [{ x: x + 50 + dx, y: y + 20 }])
  await touch('touchEnd', [])
  await expect(message).toBeHidden({ timeout: 2000 })
  await page.getByRole('button', { name: 'Edit' }).tap()
  await expect(page.getByRole('heading', { name: 'Form' })).toBeVisible()
})

test('a field stays in sight when the keyboard takes half of the screen', async ({ page }) => {
  await page.getByRole('button', { name: 'Edit' }).tap()
  await page.getByLabel('Name').tap()
  await page.setViewportSize({ width: 390, height: 400 })
  await expect(page.getByLabel('Name')).toBeInViewport({ ratio: 1 })
  await expect(page.getByText('As friends call you')).toBeInViewport({ ratio: 1 })
})
