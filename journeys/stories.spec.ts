import type { Page } from '@playwright/test'
import { moving } from './journey'
import { expect, hearsNews, seenUntil, signIn, test } from './tavo'

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })

test('stories play one after the other, stand still behind a profile, and are seen once', async ({
  page,
  controls,
}) => {
  const { id: anna } = await controls.ask('POST', 'members', { username: 'anna.new', displayName: 'Anna' })
  const { id: boris } = await controls.ask('POST', 'members', { username: 'boris.new', displayName: 'Boris' })
  await controls.ask('POST', 'members', { username: 'nora', displayName: 'Nora' })
  for (const id of [boris, anna]) await controls.as('nora', 'PUT', `follows/${id}`)
  await controls.ask('POST', 'stories', { authorId: boris, kind: 'video', caption: 'Second' })
  const ids = await controls.ask('POST', 'stories', { authorId: anna, count: 2, caption: 'First' })

  await signIn(page, controls, 'nora')
  await page.goto('/')
  await button(page, 'Home').tap()
  const place = (n: number, count: number) => page.getByRole('img', { name: `Story ${n} of ${count}` })
  const seen = seenUntil(
    page,
    'Story 2 of 2',
    () => document.querySelector('[aria-label^="Story "]:not([inert] *)')?.ariaLabel ?? '',
  )
  await button(page, 'Anna, Stories').tap()
  // The second story follows by itself.
  expect(await seen).toEqual(['', 'Story 1 of 2', 'Story 2 of 2'])
  await page.getByRole('link', { name: 'Anna' }).first().tap()
  await expect(page.getByRole('heading', { name: 'anna.new' })).toBeVisible()
  // On the profile, the same stories are behind Anna's face.
  await expect(button(page, 'Anna, Stories')).toBeVisible()
  await button(page, 'Back').tap()
  await expect(place(2, 2)).toBeVisible()
  await button(page, 'Previous story').tap()
  await expect(place(1, 2)).toBeVisible()
  await button(page, 'Next story').tap()
  await expect(place(2, 2)).toBeVisible()
  // Who presses back before the next author is drawn finds the story that they have left.
  await page.evaluate(() => {
    for (const name of ['Next story', 'Previous story'])
      document.querySelector<HTMLElement>(`[aria-label="${name}"]`)!.click()
  })
  await expect(page.getByText('Second')).toBeInViewport()
  await button(page, 'Previous story').tap()
  await expect(page.getByText('First').first()).toBeInViewport()
  const shown = page.getByRole('img', { name: /^Story/ }).and(page.locator(':not([inert] *)'))
  expect(await shown.getAttribute('aria-label')).toBe('Story 2 of 2')
  await button(page, 'Next story').press('Enter')
  await expect(page.getByText('Second')).toBeVisible()
  await expect(page.getByRole('status').filter({ hasText: 'Boris, now, Story 1 of 1' })).toHaveCount(1)
  await expect(button(page, 'Next story')).toBeFocused()
  await expect(button(page, 'Boris, Stories')).toBeVisible()
  await expect.poll(async () => (await controls.requests(`/v1/stories/${ids[0]}/view`)).length).toBe(1)
})

test('stories open as they are now, though a reel on another tab knows an older list', async ({
  page,
  controls,
}) => {
  const [anna, boris] = await Promise.all(
    ['Anna', 'Boris'].map(displayName => controls.ask('POST', 'members', { displayName })),
  )
  for (const { id } of [anna, boris]) await controls.as('mira', 'PUT', `follows/${id}`)
  await controls.ask('POST', 'stories', { authorId: boris.id, caption: 'By Boris' })
  const [post] = await controls.ask('POST', 'posts', { authorId: anna.id, count: 1, kind: 'video' })
  const items = [await controls.as('mira', 'GET', `posts/${post}`)]
  await controls.misbehave({ path: '/v1/feed/reels', body: { items, nextCursor: null } })
  await signIn(page, controls)
  // The reel asks for her stories, to mark her face.
  const path = `/v1/users/${anna.id}/stories`
  await expect.poll(async () => (await controls.requests(path)).at(-1)?.status).toBe(200)
  await controls.ask('POST', 'stories', { authorId: anna.id, count: 2, caption: 'By Anna' })
  await button(page, 'Home').tap()
  await button(page, 'Anna, Stories').tap()
  await expect(page.getByText('By Anna')).toBeInViewport()
  const field = page.getByRole('textbox', { name: 'Answer Anna…' })
  await field.fill('What a')
  await field.blur()
  await button(page, 'Next story').tap()
  await expect(page.getByRole('img', { name: 'Story 2 of 2' })).toBeVisible()
  await expect(field).toHaveValue('')
})

test('stories go on with whoever the list of authors names next, though it failed once', async ({
  page,
  controls,
}) => {
  const tray = []
  for (const displayName of ['Anna', 'Boris']) {
    const { id } = await controls.ask('POST', 'members', { displayName })
    await controls.as('mira', 'PUT', `follows/${id}`)
    await controls.ask('POST', 'stories', { authorId: id, caption: `By ${displayName}` })
    tray.unshift(...(await controls.as('mira', 'GET', 'stories')).items.slice(0, 1))
  }
  const [boris, anna] = tray
  const path = '/v1/stories'
  await signIn(page, controls)
  await controls.misbehave({ path, method: 'GET', times: 1, body: { items: [anna], nextCursor: 'next' } })
  await controls.misbehave({ path, method: 'GET', times: 1, status: 500 })
  await controls.misbehave({ path, method: 'GET', body: { items: [boris], nextCursor: null } })
  await button(page, 'Home').tap()
  // Both play for a few seconds only.
  const seen = seenUntil(page, 'By Boris', () => {
    const words = [...document.querySelectorAll('main :not([inert] *)')].map(each => each.textContent)
    return words.find(each => each === 'By Anna' || each === 'By Boris') ?? ''
  })
  await button(page, 'Anna, Stories').tap()
  await seen
})

test.describe('where things may move', () => {
  test.use(moving)

  test('a story plays when it has come to rest, however quickly somebody goes on and back', async ({
    page,
    controls,
  }) => {
    for (const displayName of ['Anna', 'Boris']) {
      const { id } = await controls.ask('POST', 'members', { displayName })
      await controls.as('mira', 'PUT', `follows/${id}`)
      await controls.ask('POST', 'stories', { authorId: id })
    }
    await signIn(page, controls)
    await button(page, 'Home').tap()
    await button(page, 'Boris, Stories').tap()
    await expect(page.getByRole('img', { name: 'Story 1 of 1' })).toHaveCount(2)
    const moves = await page.evaluate(async () => {
      const isRunning = ({ playState }: Animation) => playState === 'running'
      const shown = () => document.querySelector('[aria-label^="Story 1"]:not([inert] *)')
      const isPlaying = () =>
        Array.from(shown()!.querySelectorAll('i')).some(bar => bar.getAnimations().some(isRunning))
      const until = async (isSo: () => unknown) => {
        while (!isSo()) await new Promise(requestAnimationFrame)
      }
      await until(isPlaying)
      const row = shown()!.closest('[style*=translate]')!
      for (const name of ['Next story', 'Previous story']) {
        const before = shown()
        document.querySelector<HTMLElement>(`[aria-label="${name}"]`)!.click()
        await until(() => shown() !== before)
        await until(() => row.getAnimations().every(({ currentTime }) => Number(currentTime) > 100))
      }
      await until(isPlaying)
      return row.getAnimations().length
    })
    expect(moves).toBe(0)
  })
})

test('an answer to a story lands in the chat, once', async ({ page, browser, controls }) => {
  const { id } = await controls.ask('POST', 'members', { username: 'anna.new', displayName: 'Anna' })
  const [story] = await controls.ask('POST', 'stories', { authorId: id })
  await signIn(page, controls)
  await page.goto(`/stories/${id}?story=${story}`)
  const field = page.getByRole('textbox', { name: 'Answer Anna…' })
  await field.fill('What a view')
  await button(page, '🔥').tap()
  await expect(page.getByText('Sent to the chat')).toBeVisible()
  await page.touchscreen.tap(300, 300)
  await expect(field).not.toBeFocused()
  await expect(field).toHaveValue('What a view')
  await controls.misbehave({ path: '/v1/chats/story-answers', method: 'POST', times: 1, drop: 'after' })
  await button(page, 'Send').dblclick()
  await expect(field).toHaveValue('')
  await page.goto('/chats')
  await expect(page.getByText('You answered a story: What a view')).toHaveCount(1)

  const annas = await (await browser.newContext()).newPage()
  await signIn(annas, controls, 'anna.new')
  await annas.goto('/chats')
  await annas.getByRole('button', { name: 'What a view' }).click()
  for (const text of ['🔥', 'What a view'])
    await expect(annas.getByRole('listitem').getByText(text, { exact: true })).toHaveCount(1)
  await annas.context().close()
})

test('an answer to a story that is not sent yet can be taken back, though it may be there', async ({
  page,
  controls,
}) => {
  const { id } = await controls.ask('POST', 'members', { username: 'anna.new', displayName: 'Anna' })
  await controls.ask('POST', 'stories', { authorId: id })
  await signIn(page, controls)
  await controls.misbehave({ path: '/v1/chats/story-answers', drop: 'after' })
  await page.goto(`/stories/${id}`)
  await button(page, '🔥').tap()
  await button(page, "Don't send").tap()
  await controls.behave()
  const answers = async () => {
    const { items } = await controls.as('anna.new', 'GET', 'chats')
    const { items: messages } = await controls.as('anna.new', 'GET', `chats/${items[0].id}/messages`)
    return messages.filter(({ deletedAt }: { deletedAt?: string }) => !deletedAt)
  }
  await expect.poll(answers).toEqual([])
})

test('a story from a link waits for a touch where the phone plays nothing by itself', async ({
  page,
  controls,
}) => {
  const { id } = await controls.ask('POST', 'members', { displayName: 'Anna' })
  const [, story] = await controls.ask('POST', 'stories', { authorId: id, kind: 'video', count: 3 })
  await signIn(page, controls)
  await page.addInitScript(() => {
    const { play } = HTMLMediaElement.prototype
    let isTouched = false
    addEventListener('pointerdown', () => (isTouched = true), { capture: true })
    HTMLMediaElement.prototype.play = function () {
      if (isTouched) return play.call(this)
      window.hasRefused = true
      return Promise.reject(new DOMException('Nobody has touched the page', 'NotAllowedError'))
    }
  })
  await page.goto(`/stories/${id}?story=${story}`)
  await page.waitForFunction(() => window.hasRefused && !document.querySelector('[data-phase=entering]'))
  await button(page, 'Next story').tap()
  const moves = () => [...document.querySelectorAll('video')].some(({ currentTime }) => currentTime > 0)
  await page.waitForFunction(moves)
  await expect(page.getByRole('img', { name: 'Story 2 of 3' })).toBeVisible()
})

test('stories stay while the line comes and goes', async ({ page, controls }) => {
  const { id } = await controls.ask('POST', 'members', { displayName: 'Anna' })
  await controls.ask('POST', 'stories', { authorId: id, count: 2 })
  await controls.ask('POST', 'stories', { authorId: id, kind: 'video' })
  await signIn(page, controls)
  await page.goto(`/stories/${id}`)
  await button(page, 'Pause').press('Enter')
  const path = `/v1/users/${id}/stories`
  await controls.misbehave({ path, status: 500, times: 1 })
  await controls.ask('POST', 'sockets', { cut: true })
  await expect.poll(async () => (await controls.requests(path)).at(-1)?.status).toBe(500)
  await expect(page.getByRole('img', { name: 'Story 1 of 3' })).toBeVisible()

  await page.context().setOffline(true)
  await controls.ask('POST', 'sockets', { cut: true })
  await button(page, 'Next story').tap()
  await button(page, 'Next story').tap()
  await expect(page.getByText("Couldn't load")).toBeVisible()
  await page.context().setOffline(false)
  await page.waitForFunction(() => [...document.querySelectorAll('video')].some(each => each.currentTime > 0))
  await expect(page.getByText("Couldn't load")).toBeHidden()
})

test('a story whose day ends stays for who writes, and its author leaves the tray', async ({
  page,
  controls,
}) => {
  const { id } = await controls.ask('POST', 'members', { displayName: 'Anna' })
  await signIn(page, controls)
  await controls.as('mira', 'PUT', `follows/${id}`)
  // Shared only now: a busy machine may need much of its day to start the app.
  await controls.ask('POST', 'stories', { authorId: id, lifetimeMs: 12_000 })
  await button(page, 'Home').tap()
  await button(page, 'Anna, Stories').tap()
  const field = page.getByRole('textbox', { name: 'Answer Anna…' })
  await field.fill('What a')
  await expect.poll(() => controls.as('mira', 'GET', `users/${id}/stories`)).toEqual([])
  await field.pressSequentially(' view')
  await expect(field).toHaveValue('What a view')
  await field.blur()
  await expect(field).toHaveCount(0)
  await expect(button(page, 'Anna, Stories')).toHaveCount(0)
})

test('a finger that hesitates and is then thrown down closes the stories', async ({ page, controls }) => {
  const { id } = await controls.ask('POST', 'members', { displayName: 'Anna' })
  await controls.ask('POST', 'stories', { authorId: id })
  await signIn(page, controls)
  await page.goto(`/stories/${id}`)
  await expect(page.getByRole('img', { name: 'Story 1 of 1' })).toBeVisible()
  const devtools = await page.context().newCDPSession(page)
  const throwDown = async () => {
    const start = Date.now() / 1000
    const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', y: number, after: number) =>
      devtools.send('Input.dispatchTouchEvent', {
        type,
        touchPoints: type === 'touchEnd' ? [] : [{ x: 200, y }],
        timestamp: start + after,
      })
    await touch('touchStart', 250, 0)
    await touch('touchMove', 262, 0.1)
    for (let part = 1; part <= 5; part++) await touch('touchMove', 262 + 20 * part, 2 + part / 100)
    await touch('touchEnd', 0, 2.06)
  }
  const field = page.getByRole('textbox', { name: 'Answer Anna…' })
  await field.fill('What a')
  await throwDown()
  await expect(field, 'first the keyboard goes').not.toBeFocused()
  await expect(field).toHaveValue('What a')
  await throwDown()
  await expect(page.getByRole('img', { name: 'Story 1 of 1' })).toHaveCount(0)
})

test('a member writes under a story, and its author sees who was there', async ({
  page,
  browser,
  controls,
}) => {
  const { id } = await controls.ask('POST', 'members', { username: 'anna.new', displayName: 'Anna' })
  const [story] = await controls.ask('POST', 'stories', { authorId: id })
  await signIn(page, controls)
  await page.goto(`/stories/${id}`)
  // The story must have counted as seen before the comments cover it.
  await expect.poll(() => controls.requests(`/v1/stories/${story}/view`)).toHaveLength(1)
  await button(page, 'Comments').tap()
  await page.getByRole('textbox', { name: 'Comment for viewers…' }).fill('What a view')
  await controls.misbehave({ path: `/v1/stories/${story}/comments`, method: 'POST', times: 1, drop: 'after' })
  await page.getByRole('dialog').getByRole('button', { name: 'Send' }).dblclick()
  await expect(page.getByRole('article').filter({ hasText: 'What a view' })).toHaveCount(1)

  const annas = await (await browser.newContext()).newPage()
  await signIn(annas, controls, 'anna.new')
  await annas.goto(`/stories/${id}`)
  await button(annas, 'Viewers 1').click()
  await expect(annas.getByRole('dialog').getByText('@mira')).toBeVisible()
  await annas.goBack()
  await button(annas, 'Comments').click()
  await button(annas, 'Delete comment?').click()
  await expect(annas.getByText('No comments yet — be the first to comment')).toBeVisible()
  await annas.context().close()
})

test('a story that has gone leaves whoever finds it out', async ({ page, controls }) => {
  const { id } = await controls.ask('POST', 'members', { username: 'anna.new', displayName: 'Anna' })
  const [first] = await controls.ask('POST', 'stories', { authorId: id, caption: 'First' })
  await controls.ask('POST', 'stories', { authorId: id, caption: 'Second' })
  await signIn(page, controls, 'anna.new')
  await page.goto(`/stories/${id}`)
  await button(page, 'Pause').press('Enter')
  await expect(page.getByText('First')).toBeVisible()
  await controls.misbehave({ path: `/v1/stories/${first}`, method: 'DELETE', times: 1, drop: 'after' })
  await button(page, 'Delete').tap()
  await page.getByRole('alertdialog').getByRole('button', { name: 'Delete' }).tap()
  await expect(page.getByRole('img', { name: 'Story 1 of 1' })).toBeVisible()

  const kept = await controls.ask('POST', 'stories', { authorId: id, count: 2, highlight: 'Sea' })
  const [second] = await controls.as('mira', 'GET', `users/${id}/stories`)
  const [sea] = await controls.as('mira', 'GET', `users/${id}/highlights`)
  await signIn(page, controls)
  for (const [path, story, others] of [
    [`/stories/${id}`, second.id, 2],
    [`/users/${id}/highlights/${sea.id}`, kept[0], 1],
  ]) {
    await page.goto(path)
    await button(page, 'Pause').press('Enter')
    await expect(page.getByRole('img', { name: `Story 1 of ${others + 1}` })).toBeVisible()
    await page.getByRole('textbox', { name: 'Answer Anna…' }).fill('What a view')
    await controls.as('anna.new', 'DELETE', `stories/${story}`)
    await button(page, 'Send').tap()
    await expect(page.getByRole('img', { name: `Story 1 of ${others}` })).toBeVisible()
  }
})

test('comments close with their story, also for whom its author has blocked', async ({ page, controls }) => {
  const { id } = await controls.ask('POST', 'members', { username: 'anna.new', displayName: 'Anna' })
  const [story] = await controls.ask('POST', 'stories', { authorId: id, count: 2, comments: 1 })
  await signIn(page, controls)
  const mira = await controls.idOf('mira')
  await page.goto(`/stories/${id}`)
  const comments = page.getByRole('dialog')
  const open = async () => {
    await button(page, 'Comments').tap()
    await expect(comments.getByText('Comment 1')).toBeVisible()
  }
  await open()
  await comments.getByRole('textbox').fill('What a view')
  // What is sent finds out first, and not the list.
  await controls.misbehave({ path: `/v1/stories/${story}/comments`, method: 'GET', status: 500 })
  await controls.as('anna.new', 'DELETE', `stories/${story}`)
  await comments.getByRole('button', { name: 'Send' }).tap()
  await expect(comments).toHaveCount(0)
  await expect(page.getByRole('img', { name: 'Story 1 of 1' })).toBeVisible()

  await open()
  await hearsNews(controls, mira)
  await controls.as('anna.new', 'PUT', `blocks/${mira}`)
  await expect(comments).toHaveCount(0)
  await expect(page.getByRole('img', { name: /^Story/ })).toHaveCount(0)
})

declare global {
  interface Window {
    hasRefused?: boolean
  }
}
