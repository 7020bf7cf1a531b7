import type { Page } from '@playwright/test'
import { draw, middleOf } from './fingers'
import { type Controls, expect, signIn, standsStill, test } from './tavo'

const clip = (name: string) => `service/content/clips/${name}.mp4`
const song = 'service/content/tunes/05.m4a'
const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })

async function pick(page: Page, opener: string, file: string, source?: string) {
  const chooser = page.waitForEvent('filechooser')
  await button(page, opener).last().tap()
  if (source) await button(page, source).tap()
  await (await chooser).setFiles(file)
}

async function addSong(page: Page) {
  await button(page, 'Add audio file').tap()
  await expect(page.getByRole('slider', { name: 'Original audio' })).toBeVisible()
  await pick(page, 'Add audio file', song)
  await expect(page.getByRole('slider', { name: 'Excerpt length' })).toBeVisible()
  await button(page, 'Done').last().tap()
}

/** Shares what is in the composer, and gives what the service says of it. */
async function share(page: Page, controls: Controls, username: string) {
  await button(page, 'Share').tap()
  await expect(page.getByText('Your post has been shared')).toBeVisible()
  const { items } = await controls.as(username, 'GET', 'feed/following')
  return items[0].media[0]
}

test('a long film from the camera is made short, gets a song, and is cut anew from the composer', async ({
  page,
  controls,
}) => {
  await controls.configure({ posts: { maxVideoMs: 2000 } })
  await signIn(page, controls, 'hana.novak')
  await page.goto('/posts/new')
  await pick(page, 'Add photos or videos', clip('campfire'), 'Record a video')
  await expect(page.getByText('The limit is 2 sec.')).toBeVisible()
  await button(page, 'Done').last().tap()
  await addSong(page)
  await expect(page.getByRole('slider', { name: '05.m4a, Move audio track' })).toBeVisible()
  await button(page, 'Done').tap()

  await button(page, 'Edit').tap()
  await button(page, 'Trim video').tap()
  await page.getByRole('slider', { name: 'Position in the video' }).press('ArrowRight')
  await page.getByRole('slider', { name: 'End' }).press('PageDown')
  await expect(page.getByText('0:01 – 0:02')).toBeVisible()
  await button(page, 'Done').last().tap()
  await expect(page.getByText('0:00 / 0:01')).toBeVisible()
  await button(page, 'Done').tap()
  await expect(page.getByText('0:01', { exact: true })).toBeVisible()
  expect(await share(page, controls, 'hana.novak')).toMatchObject({
    durationMs: 1000,
    soundDurationMs: expect.closeTo(1000, -2),
  })
})

test('edges that a finger has pushed together at the end of a film are pulled apart again', async ({
  page,
  controls,
}) => {
  await signIn(page, controls, 'hana.novak')
  await page.goto('/posts/new')
  await pick(page, 'Add photos or videos', clip('embers'), 'Gallery')
  await button(page, 'Trim video').tap()
  const [start, end] = ['Start', 'End'].map(name => page.getByRole('slider', { name }))
  await standsStill(start!)
  const devtools = await page.context().newCDPSession(page)
  const [[left, y], [right]] = [await middleOf(start!), await middleOf(end!)]
  const whole = await start!.getAttribute('aria-valuetext')
  await draw(devtools, { from: [left, y], to: [right + 20, y] })
  await expect(page.getByText('0:00', { exact: true })).toBeVisible()
  await draw(devtools, { from: [right, y], to: [left - 20, y] })
  await expect(start!).toHaveAttribute('aria-valuetext', whole!)
})

test('a phone without codecs cuts a film as well, and lays a song under it', async ({ page, controls }) => {
  await page.route('**/film_worker*', async route => {
    const answer = await route.fetch()
    const without = 'delete globalThis.VideoEncoder;delete globalThis.VideoDecoder;'
    await route.fulfill({ response: answer, body: without + (await answer.text()) })
  })
  await controls.configure({ posts: { maxVideoMs: 15_000 } })
  await signIn(page, controls, 'hana.novak')
  await page.goto('/posts/new')
  await pick(page, 'Add photos or videos', clip('half_a_minute_of_rain'), 'Gallery')
  await button(page, 'Done').last().tap()
  await expect(button(page, 'Filter')).toHaveCount(0)
  const still = page.getByRole('slider', { name: 'Video', exact: true }).locator('[style*="blob:"]').first()
  const side = await still.evaluate(async ({ style }) => {
    const picture = Object.assign(new Image(), { src: style.backgroundImage.slice(5, -2) })
    await picture.decode()
    return Math.min(picture.width, picture.height)
  })
  expect(side, 'the strip holds no pictures in full size').toBeLessThan(200)
  await addSong(page)
  await button(page, 'Done').tap()
  const { durationMs, soundDurationMs } = await share(page, controls, 'hana.novak')
  expect(durationMs).toBeGreaterThan(5000)
  expect(durationMs).toBeLessThanOrEqual(15_000)
  expect(Math.abs(durationMs - soundDurationMs)).toBeLessThan(50)
})

test('who changes colours and sound of a video without a network keeps it in the editor, and finishes it later', async ({
  page,
  controls,
}) => {
  await signIn(page, controls, 'hana.novak')
  await page.goto('/posts/new')
  await pick(page, 'Add photos or videos', clip('embers'), 'Gallery')
  await button(page, 'Add audio file').tap()
  await page.getByRole('slider', { name: 'Original audio' }).fill('50')
  await button(page, 'Done').last().tap()
  await button(page, 'Filter').tap()
  await button(page, 'Juno').tap()
  await button(page, 'Done').tap()
  await page.context().setOffline(true)
  await button(page, 'Done').tap()
  await expect(page.getByText("Can't reach the server")).toBeVisible()
  await page.context().setOffline(false)
  await button(page, 'Done').tap()
  await expect(button(page, 'Edit')).toBeVisible()
})

test('the sound of a reel goes into a new video, and another member finds it there', async ({
  page,
  controls,
}) => {
  const { id } = await controls.ask('POST', 'members', { username: 'rain' })
  const [postId] = await controls.ask('POST', 'posts', { authorId: id, count: 1, kind: 'video' })
  await signIn(page, controls, 'hana.novak')
  await page.goto(`/reels/${postId}`)
  await page.getByRole('article', { name: 'rain' }).getByRole('button', { name: 'Reel sound' }).tap()
  await button(page, 'Use sound').tap()
  await pick(page, 'Add photos or videos', clip('embers'), 'Gallery')
  await expect(page.getByRole('slider', { name: 'Sound by rain, Move audio track' })).toBeVisible()
  await button(page, 'Done').tap()
  await share(page, controls, 'hana.novak')

  await signIn(page, controls, 'mira')
  await page.goto('/posts/new')
  await pick(page, 'Add photos or videos', clip('embers'), 'Gallery')
  await button(page, 'Add audio file').tap()
  await button(page, 'Reels sounds').tap()
  await button(page, 'Sound by Hana Novák').first().tap()
  await expect(page.getByRole('slider', { name: 'Excerpt length' })).toBeVisible()
})
