import type { Page } from '@playwright/test'
import { type Controls, expect, signIn, test } from './tavo'

const photo = (name: string) => `service/content/photos/${name}.webp`
const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })

async function pick(page: Page, file: string) {
  const chooser = page.waitForEvent('filechooser')
  await button(page, 'Gallery').tap()
  await (await chooser).setFiles(file)
  // The file passes through the editor.
  await button(page, 'Done').tap()
}

async function compose(page: Page, controls: Controls) {
  await signIn(page, controls, 'anna')
  await button(page, 'Home').tap()
  await button(page, 'Create').tap()
  await button(page, 'Story').tap()
}

/** Somebody new, and what they do without a phone. */
async function join(controls: Controls, username: string) {
  const { id } = await controls.ask('POST', 'members', { username, displayName: username })
  return { id, ask: (method: string, path: string) => controls.as(username, method, path) }
}

test('a photo shared while it still uploads is one story, which a follower sees', async ({
  page,
  controls,
}) => {
  const [anna, boris] = [await join(controls, 'anna'), await join(controls, 'boris')]
  await boris.ask('PUT', `follows/${anna.id}`)
  await controls.misbehave({ method: 'PUT', path: '/media/*', delayMs: 1500, times: 1 })
  await controls.misbehave({ method: 'POST', path: '/v1/stories', drop: 'after', times: 1 })
  await compose(page, controls)
  await pick(page, photo('coffee'))
  await page.getByLabel('Write over the photo or video').fill('First sip')
  await button(page, 'Share').dblclick()
  await page.goBack()
  await expect(page.getByText('Your story is shared')).toBeVisible()
  await button(page, 'Your story').first().tap()
  await expect(page.getByText('First sip')).toBeVisible()
  expect(await anna.ask('GET', `users/${anna.id}/stories`)).toHaveLength(1)

  await signIn(page, controls, 'boris')
  await button(page, 'Home').tap()
  await button(page, 'anna, Stories').tap()
  await expect(page.getByText('First sip')).toBeVisible()
})

test('a video is replaced by a photo, which is edited again, and refused once before it is shared', async ({
  page,
  controls,
}) => {
  const anna = await join(controls, 'anna')
  await compose(page, controls)
  await pick(page, 'service/content/clips/campfire.mp4')
  await button(page, 'Change').tap()
  await button(page, 'Change').last().tap()
  await pick(page, photo('camper'))
  await button(page, 'Edit').tap()
  await button(page, 'Done').tap()
  await controls.misbehave({ method: 'POST', path: '/v1/stories', status: 422, times: 1 })
  await button(page, 'Share').tap()
  await expect(page.getByText('Not sent: 1 story.')).toBeVisible()
  await page.reload()
  await button(page, 'Share').tap()
  await expect(page.getByText('Your story is shared')).toBeVisible()
  const stories = await anna.ask('GET', `users/${anna.id}/stories`)
  expect(stories.map(({ media }: { media: { kind: string } }) => media.kind)).toEqual(['IMAGE'])
})

test('after a restart, an open highlight still has its name, and the next one follows', async ({
  page,
  controls,
}) => {
  const { id: authorId } = await join(controls, 'anna')
  for (const highlight of ['Sea', 'Sun']) await controls.ask('POST', 'stories', { authorId, highlight })
  const [first, next] = await controls.as('anna', 'GET', `users/${authorId}/highlights`)
  await signIn(page, controls, 'mira')
  await page.goto(`/users/${authorId}`)
  await button(page, `${first.title}, highlight`).tap()
  const told = page.getByRole('status').filter({ hasText: 'Story 1 of 1' })
  await expect(told).toContainText(first.title)
  await page.reload()
  await expect(told).toContainText(first.title)
  await button(page, 'Next story').tap()
  await expect(told).toContainText(next.title)
})

test('a highlight is made, filled, renamed and emptied, and keeps a story whose day is over', async ({
  page,
  controls,
}) => {
  const { id: authorId } = await join(controls, 'anna')
  const past = { authorId, caption: 'Yesterday', lifetimeMs: 1, highlight: 'Sun' }
  await controls.ask('POST', 'stories', past)
  await controls.ask('POST', 'stories', { authorId, caption: 'Today' })
  await signIn(page, controls, 'anna')
  await page.goto(`/stories/${authorId}`)
  await button(page, 'Highlight').tap()
  await button(page, 'New highlight').tap()
  await page.getByRole('textbox').fill('Sea')
  await button(page, 'Done').tap()
  await expect(page.getByRole('checkbox', { name: 'Sea' })).toBeChecked()
  await page.locator('label', { hasText: 'Sun' }).tap()
  await expect(page.getByRole('checkbox', { name: 'Sun' })).toBeChecked()

  await page.goto(`/users/${authorId}`)
  await button(page, 'Sea, highlight').click({ button: 'right' })
  await button(page, 'Rename').tap()
  await page.getByRole('textbox').fill('Lake')
  await button(page, 'Done').tap()
  await expect(button(page, 'Lake, highlight')).toBeVisible()

  const keep = button(page, 'Highlight').and(page.locator(':not([inert] *)'))
  await button(page, 'Sun, highlight').tap()
  await expect(page.getByText('Yesterday')).toBeVisible()
  await keep.tap()
  await page.locator('label', { hasText: 'Lake' }).tap()
  await expect(page.getByRole('checkbox', { name: 'Lake' })).toBeChecked()
  await page.goBack()
  // On the profile that lies over the story, one of its two highlights is deleted. The service does not know yet.
  await controls.misbehave({ path: '/v1/highlights/*', method: 'DELETE', drop: 'before', delayMs: 60_000 })
  await button(page, 'Sun').and(page.locator(':not([inert] *)')).tap()
  await button(page, 'Lake, highlight').last().click({ button: 'right' })
  await button(page, 'Delete highlight').tap()
  await button(page, 'Delete').last().tap()
  await expect(button(page, 'Lake, highlight').last()).toBeHidden()
  await button(page, 'Back').last().tap()
  await keep.tap()
  await page.locator('label', { hasText: 'Sun' }).tap()
  await button(page, 'Remove').tap()
  await controls.behave()
  await expect(page.getByText('Yesterday')).toHaveCount(0)
  // The story is gone, so nothing is left to be kept in a highlight.
  await expect(page.getByRole('checkbox')).toHaveCount(0)
})
