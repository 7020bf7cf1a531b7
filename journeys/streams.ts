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
