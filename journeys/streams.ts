import type { Page } from '@playwright/test'
import { expect } from './tavo'

/** Until the picture of a stream moves. */
export async function expectPicture(page: Page) {
  const time = () =>
    page
      .locator('video:not([inert])')
      .evaluateAll(all => Math.max(0, ...all.map(each => (each as HTMLVideoElement).currentTime)))
  await expect(async () => {
    const before = await time()
    await page.evaluate(() => new Promise(resolve => setTimeout(resolve, 200)))
    expect(await time()).toBeGreaterThan(before)
  }).toPass()
}
