import type { Page } from '@playwright/test'
import { expect, signIn, test } from './tavo'

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })

test('stories play one after the other, stand still behind a profile, and are seen once', async ({
  page,
  controls,
}) => {
  const { id: anna } = await controls.ask('POST', 'members', { username: 'anna.new', displayName: 'Anna' })
  const { id: boris } = await controls.ask('POST', 'members', { username: 'boris.new', displayName: 'Boris' })
  await controls.ask('POST', 'members', { username: 'nora', displayName: 'Nora' })
  const { accessToken } = await controls.ask('POST', 'logins', { username: 'nora' })
  for (const id of [boris, anna]) {
    const answer = await fetch(`${controls.address}/v1/follows/${id}`, {
      method: 'PUT',
      headers: { authorization: `Bearer ${accessToken}` },
    })
    expect(answer.ok).toBe(true)
  }
  await controls.ask('POST', 'stories', { authorId: boris, kind: 'video', caption: 'Second' })
  const ids = await controls.ask('POST', 'stories', { authorId: anna, count: 2, caption: 'First' })

  await signIn(page, controls, 'nora')
  await page.goto('/')
  await button(page, 'Home').tap()
  await button(page, 'Anna, Stories').tap()
  const place = (n: number, count: number) => page.getByRole('img', { name: `Story ${n} of ${count}` })
  await expect(place(1, 2)).toBeVisible()
  // By itself.
  await expect(place(2, 2)).toBeVisible()
  await page.getByRole('link', { name: 'Anna' }).first().tap()
  await expect(page.getByRole('heading', { name: 'anna.new' })).toBeVisible()
  // The same stories are behind the face there.
  await expect(button(page, 'Anna, Stories')).toBeVisible()
  await button(page, 'Back').tap()
  await expect(place(2, 2)).toBeVisible()
  await button(page, 'Previous story').tap()
  await expect(place(1, 2)).toBeVisible()
  await button(page, 'Next story').tap()
  await expect(place(2, 2)).toBeVisible()
  await button(page, 'Next story').tap()
  await expect(page.getByText('Second')).toBeVisible()
  await expect(button(page, 'Boris, Stories')).toBeVisible()
  await expect.poll(async () => (await controls.requests(`/v1/stories/${ids[0]}/view`)).length).toBe(1)
})

test('an answer to a story lands in the chat, once', async ({ page, controls }) => {
  const { id } = await controls.ask('POST', 'members', { username: 'anna.new', displayName: 'Anna' })
  const [story] = await controls.ask('POST', 'stories', { authorId: id })
  await signIn(page, controls)
  await page.goto(`/stories/${id}?story=${story}`)
  await page.getByRole('textbox', { name: 'Answer Anna…' }).fill('What a view')
  await controls.misbehave({ path: '/v1/chats/story-answers', method: 'POST', times: 1, drop: 'after' })
  await button(page, 'Send').dblclick()
  await expect(page.getByText('Sent to the chat')).toBeVisible()
  await page.goto('/chats')
  await expect(page.getByText('You answered a story: What a view')).toHaveCount(1)
})
