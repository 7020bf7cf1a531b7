import { setTimeout as wait } from 'node:timers/promises'
import type { Locator, Page } from '@playwright/test'
import { type Controls, expect } from './tavo'

const usualTitle = 'Evening songs'

/** Waits until the picture of a stream moves. */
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

export async function goLive(page: Page, title = usualTitle) {
  await page.goto('/live/new')
  await page.getByRole('textbox', { name: 'Stream title' }).fill(title)
  await page.getByRole('button', { name: 'Go live', exact: true }).tap()
  // Not `expect`, which gives up after 5 s where no test runs: the figures begin streams, too.
  await page.getByRole('button', { name: 'End', exact: true }).waitFor()
}

export async function watch(page: Page, title = usualTitle) {
  await page.goto('/live')
  await page.getByRole('button', { name: title }).tap()
  await expectPicture(page)
}

export async function say(page: Page, text: string) {
  await page.getByRole('textbox', { name: 'Say something…' }).fill(text)
  await page.keyboard.press('Enter')
}

/** The stream that somebody has begun with `goLive`. */
export async function begunStream(
  controls: Controls,
): Promise<{ id: string; host: { id: string; username: string } }> {
  const streams = await controls.as('mira', 'GET', 'live')
  return streams.find((each: { title: string }) => each.title === usualTitle)
}

/** Lets the host take somebody on air who has asked. Their phone says so from the tap on: the service may hear of it only then. */
export const takeOnAir = (controls: Controls, host: string, streamId: string, memberId: string) =>
  expect(() => controls.as(host, 'POST', `live/${streamId}/guests/asks/${memberId}/accept`)).toPass()
