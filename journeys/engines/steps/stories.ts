import { expect } from '@playwright/test'
import { pickPhoto } from '../pick_photo'
import type { Visit } from '../visit'

/** A photo, and then a video, which moves. */
export async function watchStories({ hand, page, service, controls }: Visit) {
  const { id: authorId } = await controls.ask('POST', 'members', { displayName: 'Anna' })
  for (const kind of ['photo', 'video']) await controls.ask('POST', 'stories', { authorId, kind })
  // The stories begin when we look: each lasts only seconds, and the browser tells late that a page is there.
  await controls.misbehave({ path: `/v1/users/${authorId}/stories`, delayMs: 600_000 })
  await page.open(`${service.address}/stories/${authorId}`)
  await controls.behave()
  await hand.find('Story 1 of 2', { kind: '[role=img]' })
  await hand.until(() =>
    [...document.querySelectorAll('img')].some(each => each.naturalWidth > 0 && each.width > 300),
  )
  await hand.tap('Next story')
  await hand.find('Story 2 of 2', { kind: '[role=img]' })
  await hand.until(() => [...document.querySelectorAll('video')].some(each => each.currentTime > 0))
  await hand.tap('Close', { exact: true })
  await hand.tap('Home', { kind: 'nav button' })
}

/** A photo with a few words over it is behind one's own face, once, though the app was closed on its way there. */
export async function shareStory(visit: Visit) {
  const { hand, page, service, controls } = visit
  await hand.tap('Create', { exact: true })
  await hand.tap('Story', { exact: true })
  await pickPhoto(visit, () => hand.tap('Gallery'))
  await hand.tap('Done', { exact: true })
  await hand.type('Write over the photo or video', 'Seen from here')
  await controls.misbehave({ method: 'POST', path: '/v1/stories', drop: 'after' })
  await hand.tap('Share', { exact: true })
  const attempts = async () =>
    (await controls.requests('/v1/stories')).filter(({ method }) => method === 'POST').length
  await expect.poll(attempts).toBeGreaterThan(0)
  await page.ask('POST', '/url', { url: 'about:blank' })
  await controls.behave()
  await page.open(service.address)
  await hand.see('Your story is shared')
  await hand.tap('Home', { kind: 'nav button' })
  await hand.tap('Your story', { exact: true })
  await hand.find('Seen from here', { kind: 'p' })
  const id = await controls.idOf('mira')
  expect(await controls.as('mira', 'GET', `users/${id}/stories`)).toHaveLength(1)
  await hand.tap('Close', { exact: true })
  await hand.find('Home', { kind: 'nav button' })
}
