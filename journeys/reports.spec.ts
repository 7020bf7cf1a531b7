import type { Page } from '@playwright/test'
import { see } from './fake_shade'
import { type Controls, expect, hearsNews, signIn, test } from './tavo'

const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name, exact: true }).last()
const field = (page: Page, name: string) => page.getByRole('textbox', { name })
/** Holds what says this: over the words themselves may lie a link. Not what is only there for screen readers. */
const hold = (page: Page, text: string) =>
  page
    .getByText(text)
    .and(page.locator(':not([role=status])'))
    .last()
    .locator('..')
    .click({ button: 'right' })
const sent = 'Report sent. Our moderators will review it.'

interface Case {
  id: string
  targetType: string
  targetId: string
  reportsCount: number
}

const openCases = async (controls: Controls): Promise<Case[]> =>
  (await controls.as('viktor.yartsev', 'GET', 'moderation/cases?status=OPEN')).items

test('a member reports whatever they find wrong, and a moderator sees what it was and why', async ({
  page,
  browser,
  controls,
}) => {
  const eva: string = (await controls.ask('POST', 'members', { displayName: 'Eva' })).id
  await controls.as('mira', 'PUT', `follows/${eva}`)
  const [postId] = await controls.ask('POST', 'posts', { authorId: eva, count: 1, kind: 'photo' })
  await controls.ask('POST', 'comments', { postId, count: 1 })
  await controls.ask('POST', 'stories', { authorId: eva, caption: 'Look at this', highlight: 'Sold here' })
  const known = await openCases(controls)
  await signIn(page, controls)

  const chats: { id: string; peer?: { username: string } }[] = (await controls.as('mira', 'GET', 'chats'))
    .items
  const chat = chats.find(({ peer }) => peer?.username === 'tom.hale')!.id
  const wrong = 'Wow, is that tonight?'
  const streams: { id: string; title: string }[] = await controls.as('mira', 'GET', 'live')
  const stream = streams.find(({ id }) => known.every(({ targetId }) => targetId !== id))!
  const things = [
    ['USER', `/users/${eva}`, 'More', 'Pretending to be someone else', 'Eva @'],
    ['POST', `/posts/${postId}`, 'More', 'Nudity or sexual content', 'Reported photo'],
    ['COMMENT', `/posts/${postId}/comments`, 'Comment 1', 'Scam or fraud', 'Comment 1'],
    ['STORY', `/stories/${eva}`, '', 'Self-harm or suicide', 'Look at this'],
    ['STORY_HIGHLIGHT', `/users/${eva}`, 'Sold here', 'Illegal goods or services', '"Sold here"'],
    ['LIVE_STREAM', `/live/${stream.id}`, 'More', 'Violence or threats', stream.title],
    ['LIVE_CHAT_MESSAGE', `/live/${stream.id}`, 'Buy now', 'Hate or discrimination', 'Buy now'],
    ['MESSAGE', `/chats/${chat}`, wrong, 'Something else', wrong],
  ] as const
  for (const [, place, menuOf, reason] of things) {
    const looks = async () => (await controls.requests(`/v1/live/${stream.id}/chat`)).length
    const before = await looks()
    await page.goto(place)
    if (menuOf === 'Buy now') {
      // Whoever joins a stream does not see what was said before, so the line comes once the phone is there.
      await expect.poll(looks).toBeGreaterThan(before)
      await controls.as('nino', 'POST', `live/${stream.id}/chat`, { text: menuOf })
    }
    if (menuOf === 'More') await button(page, menuOf).tap()
    else if (menuOf) await hold(page, menuOf)
    await button(page, /^Report/).tap()
    await button(page, reason).dblclick()
    if (reason === 'Something else') {
      await expect(button(page, 'Send')).toBeDisabled()
      await field(page, 'Describe it briefly').fill('  It was not ')
      await button(page, 'Send').dblclick()
    }
    await expect(page.getByText(sent)).toBeVisible()
  }

  expect(await controls.requests('/v1/reports')).toHaveLength(things.length)
  const cases = (await openCases(controls)).filter(({ id }) => known.every(each => each.id !== id))
  expect(cases.map(({ reportsCount }) => reportsCount)).toEqual(things.map(() => 1))
  const moderator = await (await browser.newContext()).newPage()
  await signIn(moderator, controls, 'viktor.yartsev')
  for (const [kind, , , reason, words] of things) {
    const { id } = cases.find(({ targetType }) => targetType === kind)!
    await moderator.goto(`/staff/cases/${id}`)
    await expect(moderator.getByText(words).or(moderator.getByAltText(words)).first()).toBeVisible()
    await expect(moderator.getByText(reason, { exact: true }).first()).toBeVisible()
  }
  await expect(moderator.getByText('— It was not')).toBeVisible()
  await moderator.context().close()
})

test('a report outlasts a lost answer and a closed page, and one that is refused stands in its sheet again', async ({
  page,
  controls,
}) => {
  const { id } = await controls.ask('POST', 'members', { displayName: 'Eva' })
  await signIn(page, controls)
  await page.goto(`/users/${id}`)
  const report = async (details: string) => {
    await button(page, 'More').tap()
    await button(page, 'Report').tap()
    await button(page, 'Something else').tap()
    await field(page, 'Describe it briefly').fill(details)
    await button(page, 'Send').tap()
    await expect(field(page, 'Describe it briefly')).toHaveCount(0)
  }
  const path = '/v1/reports'
  await controls.misbehave({ path, drop: 'after', times: 50 })
  await report('Only once')
  await expect.poll(async () => (await controls.requests(path)).length).toBeGreaterThan(0)
  await page.reload()
  await controls.behave()
  await expect(page.getByText(sent)).toBeVisible()
  const [made] = (await openCases(controls)).filter(({ targetId }) => targetId === id)
  expect(made?.reportsCount).toBe(1)

  await controls.misbehave({ path, status: 403, times: 1 })
  await report('Not like this')
  await button(page, 'Open').tap()
  await expect(field(page, 'Describe it briefly')).toHaveValue('Not like this')
})

test('who may not write for a while hears until when, and keeps every word', async ({ page, controls }) => {
  const { id: eva } = await controls.ask('POST', 'members', { displayName: 'Eva' })
  const [postId] = await controls.ask('POST', 'posts', { authorId: eva, count: 1, kind: 'photo' })
  const memberId = await controls.idOf('mira')
  await controls.ask('POST', 'sanctions', { memberId, type: 'MUTE', reason: 'Spam', endsInMs: 3_600_000 })
  await signIn(page, controls)
  await expect(page.getByRole('alertdialog', { name: 'No writing or posting' })).toContainText('Reason: Spam')
  await button(page, 'Got it').tap()

  const refusal = page.getByText(/You can't write or post until \d/)
  await page.goto('/chats')
  await button(page, /^Tom Hale/).tap()
  await field(page, 'Message…').fill('Are you there?')
  await button(page, 'Send').tap()
  await expect(refusal).toBeVisible()
  await expect(page.getByText('Are you there?')).toBeVisible()

  await page.goto(`/posts/${postId}/comments`)
  await field(page, 'Add a comment…').fill('Beautiful')
  await button(page, 'Send').tap()
  await expect(refusal).toBeVisible()
  await expect(field(page, 'Add a comment…')).toHaveValue('Beautiful')

  await page.goto('/posts/new')
  await button(page, 'Add photos or videos').tap()
  const chooser = page.waitForEvent('filechooser')
  await button(page, 'Gallery').tap()
  await (await chooser).setFiles('service/content/photos/coffee.webp')
  await button(page, 'Done').tap()
  await field(page, 'Write a caption…').fill('First cup')
  await button(page, 'Share').tap()
  // When the message has gone, the refusal still stands in the form.
  await expect(refusal.first()).toBeVisible()
  await expect(field(page, 'Write a caption…')).toHaveValue('First cup')
})

test('a notice waits until the member looks, and is told once', async ({ page, controls }) => {
  const memberId = await controls.idOf('mira')
  await signIn(page, controls)
  await hearsNews(controls, memberId)
  await see(page, 'hidden')
  const { id } = await controls.ask('POST', 'sanctions', { memberId, type: 'WARNING', reason: 'Spam' })
  const notice = page.getByRole('alertdialog', { name: 'Warning' })
  await expect(notice).toBeVisible()
  const acknowledged = async () => (await controls.requests(`/v1/moderation/me/notices/${id}`)).length
  expect(await acknowledged()).toBe(0)
  // The phone may close the page to make room: then nobody has seen the notice.
  await page.reload()
  await expect(notice).toContainText('Repeated violations will lead to restrictions.')
  await expect.poll(acknowledged).toBe(1)
  await page.reload()
  await expect.poll(async () => (await controls.requests('/v1/moderation/me/notices')).length).toBe(3)
  await expect(notice).toHaveCount(0)
})
