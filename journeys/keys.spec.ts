// Whoever has no finger to use: all of it by keys.
import { expect, signIn, test } from './tavo'

test('the messages of a chat are one stop, and each has its menu', async ({ page, controls }) => {
  const [from, to] = await Promise.all(
    ['tom.hale', 'mira'].map(async name => (await controls.as(name, 'GET', 'users/me')).id),
  )
  for (const text of ['See https://tavo.example', 'Blue', 'Green'])
    await controls.ask('POST', 'messages', { from, to, text })
  await signIn(page, controls)
  await page.goto('/chats')
  await page.getByRole('button', { name: /^Tom Hale/ }).press('Enter')
  const message = (text: string) => page.getByRole('listitem').filter({ hasText: text }).locator(':focus')
  const emoji = page.getByRole('button', { name: 'Emoji' })
  await expect(page.getByRole('listitem').filter({ hasText: 'Green' })).toBeInViewport()
  await emoji.focus()
  await page.keyboard.press('Shift+Tab')
  await expect(message('Green')).toBeVisible()
  await page.keyboard.press('ArrowUp')
  await page.keyboard.press('ArrowUp')
  await expect(message('See')).toBeVisible()
  await page.keyboard.press('ArrowDown')
  await expect(message('Blue')).toBeVisible()
  await page.keyboard.press('Tab')
  await expect(emoji).toBeFocused()

  await page.keyboard.press('Shift+Tab')
  await page.keyboard.press('ArrowUp')
  await page.keyboard.press('Enter')
  await page.getByRole('dialog', { name: 'Message' }).getByRole('button', { name: 'Reply' }).press('Enter')
  await expect(page.getByRole('textbox', { name: 'Message…' })).toBeFocused()
  await page.keyboard.type('An answer')
  await page.keyboard.press('Tab')
  await page.keyboard.press('Enter')
  await expect(page.getByRole('listitem').filter({ hasText: 'An answer' })).toContainText('Blue')
})

test('the stories on "Home" are one stop, and each waits for whoever goes on to answer it', async ({
  page,
  controls,
}) => {
  await controls.ask('POST', 'members', { username: 'nora', displayName: 'Nora' })
  for (const name of ['Anna', 'Boris']) {
    const { id } = await controls.ask('POST', 'members', { username: name.toLowerCase(), displayName: name })
    await controls.ask('POST', 'stories', { authorId: id, kind: 'video' })
    await controls.ask('POST', 'posts', { authorId: id, count: 1, kind: 'photo' })
    await controls.as('nora', 'PUT', `follows/${id}`)
  }
  await signIn(page, controls, 'nora')
  const button = (name: string) => page.getByRole('button', { name, exact: true })
  await button('Home').tap()
  await expect(button('Anna, Stories')).toBeVisible()
  await expect(page.getByRole('article').first()).toBeVisible()
  await button('New story').focus()
  await page.keyboard.press('Tab')
  await expect(page.getByRole('article').locator(':focus')).toBeVisible()
  await page.keyboard.press('Shift+Tab')
  await expect(button('New story')).toBeFocused()
  await page.keyboard.press('End')
  await page.keyboard.press('ArrowLeft')
  await expect(button('Anna, Stories')).toBeFocused()

  await page.keyboard.press('Enter')
  const isPlaying = () =>
    page.locator('video').evaluateAll(all => all.some(each => !(each as HTMLVideoElement).paused))
  await expect.poll(isPlaying).toBe(true)
  await button('Pause').focus()
  await page.keyboard.press('Tab')
  await expect.poll(isPlaying).toBe(false)
  await page.keyboard.press('Shift+Tab')
  await expect(button('Pause')).toBeFocused()
  await expect.poll(isPlaying).toBe(true)

  const answer = page.getByRole('textbox', { name: 'Answer Anna…' })
  await answer.focus()
  await page.keyboard.press('Shift+Tab')
  await page.keyboard.press('Tab')
  await expect(answer).toBeFocused()
  await page.keyboard.type('Nice')
  await expect.poll(isPlaying).toBe(false)
  await page.keyboard.press('Enter')
  await expect.poll(isPlaying).toBe(true)
})

test('who sends a comment can write the next one', async ({ page, controls }) => {
  await signIn(page, controls)
  await page.getByRole('button', { name: 'Home', exact: true }).tap()
  await page
    .getByRole('button', { name: /^Comments/ })
    .first()
    .press('Enter')
  const field = page.getByRole('textbox', { name: 'Add a comment…' })
  await field.focus()
  await page.keyboard.type('By keys')
  await page.keyboard.press('Tab')
  await page.keyboard.press('Enter')
  await expect(page.getByRole('listitem').getByText('By keys')).toBeVisible()
  await expect(field).toBeFocused()
})
