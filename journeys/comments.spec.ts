import type { Page } from '@playwright/test'
import { test as base, type Controls, expect, scrollTo, signIn, standsStill } from './tavo'

/** `page` is the phone of Mira. Beside it lies that of Hana; both look at a video of Eva's. */
const test = base.extend<{ hanas: Page; postId: string }>({
  hanas: async ({ browser, controls }, use) => {
    const context = await browser.newContext()
    const page = await context.newPage()
    await signIn(page, controls, 'hana.novak')
    await use(page)
    await context.close()
  },
  postId: async ({ controls }, use) => {
    const { id } = await controls.ask('POST', 'members', { displayName: 'Eva' })
    const [postId] = await controls.ask('POST', 'posts', { authorId: id, count: 1, kind: 'video' })
    await use(postId)
  },
})

const comment = (page: Page, text: string) => page.getByRole('article').filter({ hasText: text }).last()
const box = (page: Page) => page.getByRole('textbox', { name: 'Add a comment…' })
const send = (page: Page) => page.getByRole('button', { name: 'Send', exact: true })

async function write(page: Page, text: string) {
  await box(page).fill(text)
  await send(page).tap()
  await expect(comment(page, text)).toBeVisible()
}

const sent = async (controls: Controls, postId: string) =>
  (await controls.requests(`/v1/posts/${postId}/comments`)).filter(({ method }) => method === 'POST')

test('two members talk under a video, and see who likes what', async ({ page, hanas, controls, postId }) => {
  await signIn(page, controls)
  for (const phone of [page, hanas]) await phone.goto(`/posts/${postId}/comments`)
  await expect(page.getByText('No comments yet — be the first to comment')).toBeVisible()
  await write(page, 'Where is this?')

  await hanas.reload()
  await comment(hanas, 'Where is this?').getByRole('button', { name: 'Reply' }).tap()
  await expect(hanas.getByText('Replying to mira')).toBeVisible()
  await write(hanas, 'By the sea')
  await comment(hanas, 'Where is this?').getByRole('button', { name: 'Like', exact: true }).tap()

  await page.reload()
  await page.getByRole('button', { name: 'View replies (1)' }).tap()
  await comment(page, 'By the sea').getByRole('button', { name: 'Reply' }).tap()
  await write(page, 'Take me there')
  await expect(comment(page, 'Take me there')).toBeVisible()
  await page.getByRole('button', { name: 'Likes: 1' }).tap()
  await expect(page.getByRole('dialog').last().getByText('@hana.novak')).toBeVisible()
  await page.goBack()

  // The first comment takes its answers along.
  await comment(page, 'Where is this?').getByText('Where is this?').click({ button: 'right' })
  await page.getByRole('button', { name: 'Delete' }).tap()
  await expect(page.getByText('Its replies will be deleted too.')).toBeVisible()
  await page.getByRole('alertdialog').getByRole('button', { name: 'Delete' }).tap()
  await expect(page.getByText('No comments yet — be the first to comment')).toBeVisible()
})

test('whose comment is mostly empty lines pushes nobody else away', async ({ page, controls, postId }) => {
  await signIn(page, controls)
  await page.goto(`/posts/${postId}/comments`)
  await write(page, 'First')
  await write(page, `Much${'\n'.repeat(200)}room`)
  await expect(comment(page, 'First')).toBeInViewport()
  await page.getByRole('button', { name: 'More of the text' }).tap()
  await expect(comment(page, 'First')).not.toBeInViewport()
})

test('a comment arrives once, whatever is lost, and one that is refused comes back with its words', async ({
  page,
  controls,
  postId,
}) => {
  await signIn(page, controls)
  await page.goto(`/posts/${postId}/comments`)
  const path = `/v1/posts/${postId}/comments`
  await controls.misbehave({ path, method: 'POST', drop: 'after', times: 50 })
  await write(page, 'Only once')
  await expect(comment(page, 'Only once')).toContainText('Sending…')
  await expect(box(page)).toHaveValue('')
  await page.reload()
  await expect(comment(page, 'Only once').first()).toBeVisible()
  await controls.behave()
  const keys = async () => (await sent(controls, postId)).map(({ headers }) => headers['idempotency-key'])
  await expect(page.getByText('Sending…')).toHaveCount(0)
  await page.reload()
  await expect(page.getByRole('article').filter({ hasText: 'Only once' })).toHaveCount(1)
  expect(new Set(await keys()).size).toBe(1)

  // The same words, said on purpose, are another comment.
  await write(page, 'Only once')
  await expect(page.getByRole('article').filter({ hasText: 'Only once' })).toHaveCount(2)
  await expect(page.getByText('Sending…')).toHaveCount(0)

  // Who has left the comments hears of the refusal, and is led back to the words.
  await controls.misbehave({ path, method: 'POST', status: 403, delayMs: 60_000 })
  const isOnItsWay = page.waitForRequest(
    request => request.method() === 'POST' && request.url().endsWith(path),
  )
  await write(page, 'Not like this')
  await isOnItsWay
  await page.goBack()
  await controls.behave()
  await page.getByRole('button', { name: 'Open', exact: true }).tap()
  await expect(box(page)).toHaveValue('Not like this')
  await page.reload()
  await expect(box(page)).toHaveValue('Not like this')
})

test('a comment keeps its lines when it has arrived', async ({ page, controls, postId }) => {
  await signIn(page, controls)
  await page.goto(`/posts/${postId}/comments`)
  await expect(box(page)).toBeVisible()
  await controls.misbehave({ path: `/posts/${postId}/comments`, method: 'POST', delayMs: 60_000 })
  const words = 'Where is this, and how does one get there by train?'
  await write(page, words)
  const width = () =>
    comment(page, words)
      .getByText(words)
      .evaluate(each => each.clientWidth)
  await expect(page.getByText('Sending…')).toBeVisible()
  const before = await width()
  await controls.behave()
  await expect(comment(page, words).getByRole('button', { name: 'Like', exact: true })).toBeVisible()
  expect(await width()).toBe(before)
})

test('among thousands of comments the place is kept while a thread opens above, and few are in the page', async ({
  page,
  controls,
  postId,
}) => {
  await controls.ask('POST', 'comments', { postId, count: 2000, repliesEach: 3 })
  await signIn(page, controls)
  await page.goto(`/posts/${postId}/comments`)
  const open = page.getByRole('button', { name: 'View replies (3)' })
  await open.first().waitFor()
  const read = comment(page, 'Comment 1900')
  await scrollTo(read, 400)
  expect(await page.getByRole('article').count()).toBeLessThan(60)

  await standsStill(read)
  const place = (await read.boundingBox())!.y
  await open.first().evaluate((button: HTMLElement) => button.click())
  await expect(page.getByText('Reply 3').first()).toBeAttached()
  expect((await read.boundingBox())!.y).toBeCloseTo(place, 0)
})
