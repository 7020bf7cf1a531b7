import { setTimeout as wait } from 'node:timers/promises'
import type { Locator, Page } from '@playwright/test'
import { expect } from './tavo'

/** Until the picture of a stream moves. */
export async function expectPicture(place: Page | Locator) {
  const time = () =>
    place
      .locator('video:not([inert])')
      .evaluateAll(all => Math.max(0, ...all.map(each => (each as HTMLVideoElement).currentTime)))
  await expect(async () => {
    const before = await time()
    await wait(200)
    expect(await time()).toBeGreaterThan(before)
  }).toPass()
}

export async function goLive(page: Page, title?: string) {
  await page.goto('/live/new')
  if (title) await page.getByRole('textbox', { name: 'Stream title' }).fill(title)
  await page.getByRole('button', { name: 'Go live', exact: true }).tap()
  await expect(page.getByRole('button', { name: 'End', exact: true })).toBeVisible()
}

export async function watch(page: Page, title: string) {
  await page.goto('/live')
  await page.getByRole('button', { name: title }).tap()
  await expectPicture(page)
}
