import { expect } from '@playwright/test'
import type { Visit } from '../visit'

/** Runs in the page: how far the video in front of the member has come, in seconds, while it can be seen to move. */
const place = () =>
  [...document.querySelectorAll<HTMLVideoElement>('[data-shown] > video')].find(
    each => !(each.paused || each.closest('[inert]')),
  )?.currentTime

/** The same of one that stands still. */
const rest = () =>
  [...document.querySelectorAll<HTMLVideoElement>('[data-shown] > video')].find(
    each => !each.closest('[inert]'),
  )?.currentTime

/**
 * Nobody has touched the page yet: its sound has to wait, but not its picture. After Back, once another view has had
 * the video, it goes on where it was, to its end, and begins anew.
 */
export async function watchReel({ hand, page, service, controls }: Visit) {
  const { id: authorId } = await controls.ask('POST', 'members', { displayName: 'Eva' })
  const [postId] = await controls.ask('POST', 'posts', { authorId, count: 1, kind: 'video' })
  await page.open(`${service.address}/reels/${postId}`)
  const comesPast = (seconds: number) =>
    expect.poll(() => page.run(place), { timeout: 60_000 }).toBeGreaterThan(seconds)
  await comesPast(2)
  // It is short: on a busy machine it would begin anew before the finger is there.
  await hand.tap('Pause', { exact: true })
  const left = (await page.run(rest)) ?? 0

  await hand.tap('Eva')
  await hand.tap('Videos', { kind: '[role=tab]' })
  await hand.tap('Video by Eva')
  await comesPast(0)
  await page.back()
  await hand.find('Video by Eva')
  await page.back()
  await hand.tap('Play', { exact: true })
  expect(await hand.until(place)).toBeGreaterThanOrEqual(left)
  await expect.poll(() => page.run(place), { timeout: 60_000 }).toBeLessThan(left)
  await comesPast(0)
  await hand.tap('Close', { exact: true })
  await hand.tap('Home', { kind: 'nav button' })
}

/** Where every member lands: the next reel takes the place of the first, and its player. */
export async function swipeReels({ hand, page }: Visit) {
  await hand.find('', { kind: 'article' })
  await hand.until(() => {
    const list = document.querySelector('[data-snaps]')!
    // Again, if the next one was not there yet.
    if (list.scrollTop === 0) list.scrollTo({ top: list.clientHeight, behavior: 'smooth' })
    const current = list.querySelector<HTMLElement>(':scope > div > :not([inert])')
    return current?.offsetTop === list.clientHeight && current.querySelector('video')
  })
  await expect.poll(() => page.run(place), { timeout: 60_000 }).toBeGreaterThan(0)
}
