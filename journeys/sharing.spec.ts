import { expect, signIn, test } from './tavo'

test('a post is passed on, once to each who takes messages, and opens from the message', async ({
  page,
  controls,
}) => {
  for (const name of ['Anna', 'Boris'])
    await controls.ask('POST', 'members', { username: `${name.toLowerCase()}.new`, displayName: name })
  const { id } = await controls.ask('POST', 'members', { username: 'nora', displayName: 'Nora' })
  const carl = await controls.ask('POST', 'members', { username: 'carl.new', messagesFrom: 'NOBODY' })
  await controls.ask('POST', 'messages', { from: carl.id, to: id, text: 'No answers, please' })
  const [post] = await controls.ask('POST', 'posts', { authorId: id, count: 1, kind: 'photo' })
  await signIn(page, controls, 'nora')
  await page.goto(`/posts/${post}`)
  await page.getByRole('button', { name: /^Send as a message/ }).tap()
  await expect(page.getByText('Find someone to send it to')).toBeVisible()
  await page.getByRole('textbox', { name: 'Add a message…' }).fill('Look')
  // Nobody has got these words yet.
  await page.goBack()
  await page.getByRole('button', { name: 'Keep editing' }).tap()
  await page.getByRole('searchbox').fill('carl.new')
  await page.getByRole('button', { name: 'Send', exact: true }).tap()
  await expect(page.getByText("You can't message this person")).toBeVisible()
  // While the app looks for the next name, the last result still shows, but cannot be tapped.
  await page.getByRole('searchbox').fill('boris.new')
  await expect(page.getByText('@boris.new')).toBeVisible()
  const { x, y } = (await page.getByRole('button', { name: 'Send', exact: true }).boundingBox())!
  await controls.misbehave({ path: '/profiles/search', delayMs: 3000, times: 1 })
  await page.getByRole('searchbox').fill('anna.new')
  await page.touchscreen.tap(x + 10, y + 10)
  // Nor can the next one in the moment in which it comes.
  await page.getByRole('searchbox').evaluate(async () => {
    while (!document.body.textContent.includes('@anna.new')) await new Promise(requestAnimationFrame)
    const buttons = [...document.querySelectorAll('button')]
    const tap = new MouseEvent('click', { detail: 1, bubbles: true, cancelable: true })
    buttons.find(each => each.textContent === 'Send')!.dispatchEvent(tap)
  })
  await expect(page.getByRole('button', { name: 'Send', exact: true })).toBeEnabled()
  await controls.behave()
  for (const name of ['anna.new', 'boris.new']) {
    await page.getByRole('searchbox').fill(name)
    await expect(page.getByText(`@${name}`)).toBeVisible()
    await page.getByRole('button', { name: 'Send', exact: true }).dblclick()
    await expect(page.getByRole('button', { name: 'Sent', exact: true })).toBeDisabled()
  }
  await page.goBack()
  const article = page.getByRole('article')
  await expect(article.getByRole('button', { name: /^Send as a message/ })).toHaveText('2')
  // People who write meanwhile do not change the order of the list under the finger.
  await article.getByRole('button', { name: /^Send as a message/ }).tap()
  const people = page.getByText(/^@/)
  await expect(people).toHaveCount(2)
  const before = await people.allTextContents()
  const dora = await controls.ask('POST', 'members', { username: 'dora.new' })
  const { id: last } = await controls.as(before[1]!.slice(1), 'GET', 'users/me')
  for (const from of [last, dora.id]) await controls.ask('POST', 'messages', { from, to: id, text: 'News' })
  await expect(people).toHaveText([...before, '@dora.new'])
  await page.goto('/chats')
  await expect(page.getByText('You: Post')).toHaveCount(1)
  await expect(page.getByText('No answers, please')).toBeVisible()
  await page.getByText('You: Post').first().tap()
  await expect(page.getByText('Look', { exact: true })).toHaveCount(1)
  await page.getByRole('button', { name: 'Post by Nora' }).tap()
  await expect(page).toHaveURL(new RegExp(`/posts/${post}$`))
})

test('above the keyboard, people are reached with the largest letters, too', async ({ page, controls }) => {
  const { id: authorId } = await controls.ask('POST', 'members', { displayName: 'Eva' })
  const [post] = await controls.ask('POST', 'posts', { authorId, count: 1, kind: 'photo' })
  await signIn(page, controls)
  await page.goto(`/posts/${post}`)
  await page.getByRole('button', { name: /^Send as a message/ }).tap()
  const send = page.getByRole('button', { name: 'Send', exact: true }).first()
  await send.waitFor()
  await page.addStyleTag({ content: ':root { font-size: 200% }' })
  await page.setViewportSize({ width: 360, height: 330 })
  await page.mouse.move(180, 250)
  await expect(async () => {
    await page.mouse.wheel(0, 50)
    await expect(send).toBeSeen({ timeout: 500 })
  }).toPass()
})
