import { expect } from '@playwright/test'
import type { Visit } from '../visit'

/** Runs in the page: how far the video in front of the member has come, in seconds, while it can be seen to move. */
const place = () =>
  [...document.querySelectorAll<HTMLVideoElement>('[data-shown] > video')].find(
    each => !(each.paused || each.closest('[inert]')),
  )?.currentTime

/** Runs in the page: whether the video in front of the member is silent. */
const isSilent = () => {
  const video = [...document.querySelectorAll<HTMLVideoElement>('[data-shown] > video')].find(
    each => !each.closest('[inert]'),
  )
  return video?.muted
}

/** Runs in the page: puts the video in front of the member at this place, and says whether it stands there. */
const standAt = (seconds: number) => {
  const video = [...document.querySelectorAll<HTMLVideoElement>('[data-shown] > video')].find(
    each => !each.closest('[inert]'),
  )
  if (video && Math.abs(video.currentTime - seconds) > 0.1) video.currentTime = seconds
  return video && !video.seeking
}

/** Runs in the page, and notes where a video begins to move: over the line, a busy machine looks too late. */
const noteStart = () => {
  const look = () => {
    const video = [...document.querySelectorAll<HTMLVideoElement>('[data-shown] > video')].find(
      each => !(each.paused || each.closest('[inert]')),
    )
    if (video) document.body.dataset.startedAt = String(video.currentTime)
    else requestAnimationFrame(look)
  }
  delete document.body.dataset.startedAt
  look()
}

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
  // If the video still plays without sound, the first touch only brings that.
  if (await page.run(isSilent)) await hand.tap('Pause', { exact: true })
  await hand.tap('Pause', { exact: true })
  await hand.find('Play', { exact: true })
  // The video is short, and may be anywhere by the time that a busy machine stops it.
  const left = 2
  await hand.until(standAt, left)

  await hand.tap('Eva')
  await hand.tap('Videos', { kind: '[role=tab]' })
  await hand.tap('Video by Eva')
  await comesPast(0)
  await page.back()
  await hand.find('Video by Eva')
  await page.back()
  await page.run(noteStart)
  await hand.tap('Play', { exact: true })
  expect(Number(await hand.until(() => document.body.dataset.startedAt))).toBeGreaterThanOrEqual(left)
  await expect.poll(() => page.run(place), { timeout: 60_000 }).toBeLessThan(left)
  await comesPast(0)
  await hand.tap('Close', { exact: true })
  await hand.tap('Home', { kind: 'nav button' })
}

/** Swipes in the tab where every member lands: the next reel takes the place of the first, and its player. */
export async function swipeReels({ hand, page }: Visit) {
  await hand.find('', { kind: 'article' })
  await hand.until(() => {
    const list = document.querySelector('[data-snaps]')!
    // The list scrolls no further than to its last reel, so this is tried until the next one is there.
    if (list.scrollTop === 0) list.scrollTo({ top: list.clientHeight, behavior: 'smooth' })
    const current = list.querySelector<HTMLElement>(':scope > div > :not([inert])')
    return current?.offsetTop === list.clientHeight && current.querySelector('video')
  })
  await expect.poll(() => page.run(place), { timeout: 60_000 }).toBeGreaterThan(0)
}
