import type { Page } from '@playwright/test'
import { type Controls, expect, signIn, test } from './tavo'

const photo = (name: string) => `service/content/photos/${name}.webp`
const clip = 'service/content/clips/campfire.mp4'
const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })
const caption = (page: Page) => page.getByLabel('Write a caption…')

const postsOf = async (controls: Controls, username: string) => {
  const { id } = await controls.as(username, 'GET', `profiles/${username}`)
  return (await controls.as(username, 'GET', `users/${id}/posts`)).items
}

async function pick(page: Page, opener: string, ...files: string[]) {
  await button(page, opener).tap()
  const chooser = page.waitForEvent('filechooser')
  await button(page, 'Gallery').tap()
  await (await chooser).setFiles(files)
  // Each file passes through the editor.
  for (const _ of files) await button(page, 'Done').tap()
}

async function compose(page: Page, controls: Controls, ...files: string[]) {
  await signIn(page, controls, 'hana.novak')
  await button(page, 'Home').tap()
  await button(page, 'Create').tap()
  await button(page, 'Post').tap()
  await pick(page, 'Add photos or videos', ...files)
}

test('a photo, a video, words, hashtags and people are shared, and a follower sees them', async ({
  page,
  controls,
}) => {
  const { id } = await controls.as('mira', 'GET', 'profiles/hana.novak')
  await controls.as('mira', 'PUT', `follows/${id}`)
  await compose(page, controls, photo('coffee'), clip)
  await expect(page.locator('output')).toHaveText('1/2')
  await caption(page).fill('Up before the fog 🔥')
  await button(page, 'Hashtags').tap()
  await page.getByLabel('Enter a hashtag').fill('#SUN')
  await page.getByRole('button', { name: /^#sunrise/ }).tap()
  await page.getByLabel('Enter a hashtag').fill('горы')
  await button(page, 'Tag people').tap()
  await page.getByRole('searchbox').fill('@mira')
  await page.getByRole('checkbox', { name: '@mira' }).check()
  await button(page, 'Done').tap()
  await expect(page.getByText('mira', { exact: true })).toBeVisible()
  await expect(page.getByRole('img', { name: 'Video', exact: true })).toHaveCount(1)
  await expect(page.getByRole('progressbar')).toHaveCount(0)
  await controls.ask('DELETE', 'requests')
  await controls.misbehave({ method: 'GET', path: '/media/*', drop: 'before' })
  await button(page, 'Share').tap()
  await expect(page.getByText('Your post has been shared')).toBeVisible()
  // The author sees the phone's own copy of the picture, whatever becomes of the line.
  const own = page.getByRole('article').filter({ hasText: 'Up before the fog 🔥' })
  const shown = own.locator('img[data-shown]').first()
  await expect(shown).toHaveJSProperty('complete', true)
  await controls.behave()
  // The pictures had arrived before, so that only the post itself was left to send.
  const writes = async (path: string) =>
    (await controls.requests(path)).filter(({ method }) => method !== 'GET').length
  expect([await writes('/v1/media*'), await writes('/v1/posts*')]).toEqual([0, 1])

  await signIn(page, controls, 'mira')
  await button(page, 'Home').tap()
  const post = page.getByRole('article').first()
  await expect(post).toContainText('Up before the fog 🔥')
  await expect(post.getByText('1/2', { exact: true })).toBeVisible()
  await post.getByRole('button', { name: '#горы' }).tap()
  await expect(page.getByRole('button', { name: 'Post by Hana Novák' })).toHaveCount(1)
})

test('a line that loses answers, and a member who leaves, still make one post with what was left in it', async ({
  page,
  controls,
}) => {
  for (const [method, path] of [
    ['POST', '/media/uploads'],
    ['PUT', '/media/*'],
    ['POST', '/posts'],
  ] as const)
    for (const drop of ['before', 'after'] as const)
      await controls.misbehave({ method, path, drop, times: 1 })
  // The second picture is still on its way when it is taken out.
  await compose(page, controls, photo('coffee'), photo('camper'))
  await expect(page.getByRole('img', { name: 'Photo' })).toHaveCount(2)
  await button(page, 'Remove').last().tap()
  await expect(page.locator('output')).toHaveText('1/1')
  await caption(page).fill('Alone')
  await button(page, 'Share').tap()
  await page.goBack()
  await expect(caption(page)).toHaveCount(0)
  await expect(page.getByText('Your post has been shared')).toBeVisible({ timeout: 30_000 })
  const posts: { caption: string; media: object[] }[] = await postsOf(controls, 'hana.novak')
  const shared = posts.filter(each => each.caption === 'Alone')
  expect(shared.map(({ media }) => media.length)).toEqual([1])
})

test('an edit that the service refuses loses nothing, and is accepted without what it refused', async ({
  page,
  controls,
}) => {
  await signIn(page, controls, 'mira')
  const [{ id }] = await postsOf(controls, 'mira')
  await page.goto(`/posts/${id}/edit`)
  await caption(page).fill('In other words')
  await button(page, 'Tag people').tap()
  await page.getByRole('searchbox').fill('hana')
  await page.getByRole('checkbox', { name: 'Hana Novák' }).check()
  await button(page, 'Done').last().tap()
  await expect(page.getByRole('searchbox')).toHaveCount(0)
  await button(page, 'Done').tap()
  await expect(page.getByText('You can only tag people who can see your profile')).toBeVisible()
  await page.goBack()
  await button(page, 'Keep editing').tap()
  await expect(caption(page)).toHaveValue('In other words')

  await button(page, 'Tag people').tap()
  await button(page, 'Untag hana.novak').tap()
  await button(page, 'Done').last().tap()
  await expect(page.getByRole('searchbox')).toHaveCount(0)
  await button(page, 'Done').tap()
  await expect(caption(page)).toHaveCount(0)
  expect((await postsOf(controls, 'mira'))[0].caption).toBe('In other words')
})

test('a post that is not sent yet, or refused, can be seen, changed and taken back', async ({
  page,
  controls,
}) => {
  const shared = async () =>
    (await postsOf(controls, 'hana.novak')).filter(({ caption = '' }) => / sip$/.test(caption))
  await controls.misbehave({ method: 'POST', path: '/v1/posts', drop: 'after' })
  await compose(page, controls, photo('coffee'))
  await caption(page).fill('Frist sip')
  await button(page, 'Share').tap()
  // Whoever leaves the form reads what becomes of the post, and not only half a minute later.
  await page.goBack()
  await expect(page.getByText('Not sent yet: 1 post.')).toBeVisible({ timeout: 15_000 })
  await page.goto('/posts/new')
  await expect(page.getByText('Frist sip')).toBeVisible()
  await button(page, 'Change').tap()
  await expect(caption(page)).toHaveValue('Frist sip')
  // Whoever has only looked hears that it doesn't go out by itself any more.
  await button(page, 'Close').tap()
  await expect(page.getByText('Not sent: 1 post.')).toBeVisible()
  await button(page, 'Open').tap()
  await expect(caption(page)).toHaveValue('Frist sip')
  await caption(page).fill('First sip')
  await button(page, 'Share').tap()
  await button(page, 'Close').tap()
  await expect(page.getByText('Not sent yet: 1 post.')).toBeVisible()
  await controls.behave()
  await expect(page.getByText('Your post has been shared')).toBeVisible()
  await expect.poll(shared).toMatchObject([{ caption: 'First sip' }])

  await controls.misbehave({ method: 'POST', path: '/v1/posts', status: 403 })
  await page.goto('/posts/new')
  await pick(page, 'Add photos or videos', photo('camper'))
  // So phones write after a word that they have suggested.
  await caption(page).fill('First night ')
  await button(page, 'Share').tap()
  await expect(button(page, 'Discard')).toBeVisible()
  // The draft is kept, so Back asks nothing.
  await page.goBack()
  await expect(caption(page)).toHaveCount(0)
  await page.goto('/posts/new')
  await expect(page.getByRole('img', { name: 'Photo' })).toBeVisible()
  await button(page, 'Discard').tap()
  await page.getByRole('alertdialog').getByRole('button', { name: 'Discard' }).tap()
  await expect(page.getByRole('img', { name: 'Photo' })).toHaveCount(0)
  await expect(button(page, 'Add photos or videos')).toBeVisible()
})
