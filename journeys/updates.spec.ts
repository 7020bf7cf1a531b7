import type { Page } from '@playwright/test'
import { expect, signIn, test } from './tavo'

test.use({ serviceWorkers: 'allow' })

const buildOf = (page: Page) =>
  page.evaluate(() => document.querySelector<HTMLMetaElement>('meta[name=build]')?.content)

test('an update comes in while the member writes, and starts when they say so', async ({
  page,
  controls,
}) => {
  await signIn(page, controls)
  await page.evaluate(() => navigator.serviceWorker.ready.then(() => undefined))
  await controls.ask('POST', 'releases', { versionCode: 334, versionName: '0.7.334' })
  await page.reload()
  await page.getByRole('button', { name: 'Update' }).tap()
  const question = page.getByRole('alertdialog', { name: 'Version 0.7.334 is out' })
  await question.getByRole('button', { name: 'Install' }).tap()
  await expect.poll(() => buildOf(page).catch(() => undefined)).toBe('0.7.334+334')
  await page.getByRole('navigation').waitFor()
})
