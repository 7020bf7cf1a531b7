import type { Locator, Page } from '@playwright/test'
import { Chance } from '../service/kit/random'
import { repeat, rounds } from '../tools/courses'
import { expect, signIn, test } from './tavo'

const count = 10 * (rounds ?? 1)
const seed = repeat?.seed ?? (rounds ? Date.now() % 100_000 : 1)
const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })

interface Kind {
  readonly page: string
  /** Of the request that makes the thing. */
  readonly path: string
  readonly field: string
  /** What a member does before they write, and then, up to the tap that sends it. */
  readonly begin?: (page: Page) => Promise<void>
  readonly send: (page: Page) => Promise<void>
  /** What they do about a thing with these words that is still on its way. */
  readonly takeBack: (page: Page, words: string) => Promise<void>
}

async function pick(page: Page) {
  const chooser = page.waitForEvent('filechooser')
  await button(page, 'Gallery').tap()
  await (await chooser).setFiles('service/content/photos/coffee.webp')
  await button(page, 'Done').tap()
}

/** What has arrived meanwhile, though its answer was lost, asks before it is deleted. */
async function deleteFromMenu(page: Page, thing: Locator) {
  await thing.click({ button: 'right' })
  await page.getByRole('dialog').getByRole('button', { name: 'Delete' }).tap()
  const question = page.getByRole('alertdialog').getByRole('button', { name: 'Delete' })
  await expect(async () => {
    if (await question.isVisible()) await question.tap()
    await expect(thing).toHaveCount(0, { timeout: 1_000 })
  }).toPass()
}

/** The form of a post or a story shows what was shared there, also after a new start. */
async function takeBackInForm(page: Page) {
  const takeBack = page.getByRole('main').getByRole('button', { name: 'Discard', exact: true })
  await takeBack.waitFor()
  await page.reload()
  await takeBack.tap()
  await page.getByRole('alertdialog').getByRole('button', { name: 'Discard' }).tap()
  await expect(takeBack).toHaveCount(0)
}

const kindsOf = (chatId: string, postId: string, annasId: string) =>
  ({
    message: {
      page: `chats/${chatId}`,
      path: '/v1/chats/*',
      field: 'Message…',
      send: page => button(page, 'Send').tap(),
      takeBack: (page, words) => deleteFromMenu(page, page.getByText(words, { exact: true })),
    },
    comment: {
      page: `posts/${postId}/comments`,
      path: '/v1/posts/*',
      field: 'Add a comment…',
      send: page => button(page, 'Send').tap(),
      takeBack: (page, words) => deleteFromMenu(page, page.getByRole('article').getByText(words)),
    },
    answer: {
      page: `stories/${annasId}`,
      path: '/v1/chats/*',
      field: 'Answer Anna…',
      send: page => page.keyboard.press('Enter'),
      takeBack: page => button(page, "Don't send").tap(),
    },
    post: {
      page: 'posts/new',
      path: '/v1/posts',
      field: 'Write a caption…',
      async begin(page) {
        await button(page, 'Add photos or videos').tap()
        await pick(page)
      },
      send: page => button(page, 'Share').tap(),
      takeBack: takeBackInForm,
    },
    story: {
      page: 'stories/new',
      path: '/v1/stories',
      field: 'Write over the photo or video',
      begin: pick,
      send: page => button(page, 'Share').tap(),
      takeBack: takeBackInForm,
    },
  }) satisfies Record<string, Kind>

// biome-ignore lint/correctness/noEmptyPattern: Playwright wants the fixtures first.
test.afterEach(({}, { status, expectedStatus }) => {
  if (status !== expectedStatus)
    console.error(`Once more: REPEAT='{"seed":${seed}}' ROUNDS=${count / 10} npm test sending`)
})

test('whenever the app is closed after a tap, others see what was sent once and in order, and nothing that was taken back', async ({
  page,
  context,
  controls,
}) => {
  test.setTimeout(60_000 + count * 30_000)
  const chance = new Chance(seed)
  const anna = await controls.ask('POST', 'members', { username: 'anna', displayName: 'Anna' })
  const mira = await controls.as('mira', 'GET', 'users/me')
  await controls.ask('PATCH', `members/${mira.id}`, { isPrivate: false })
  const [postId] = await controls.ask('POST', 'posts', { authorId: anna.id, count: 1, kind: 'photo' })
  await controls.ask('POST', 'stories', { authorId: anna.id })
  await controls.ask('POST', 'messages', { from: anna.id, to: mira.id, text: 'Hello' })
  const { items: chats } = await controls.as('anna', 'GET', 'chats')
  const kinds: Record<string, Kind> = kindsOf(chats[0].id, postId, anna.id)
  const names = Object.keys(kinds)
  await signIn(page, controls)
  await page.close()

  const sent: string[] = []
  const gone = new Set<string>()
  for (let round = 0; round < count; round++) {
    const name = names[round % names.length]!
    const kind = kinds[name]!
    const words = `${name} ${round}`
    const isTakenBack = round % 2 === 1
    const phone = await context.newPage()
    await phone.goto(`${controls.address}/${kind.page}`)
    await kind.begin?.(phone)
    const field = phone.getByRole('textbox', { name: kind.field })
    // The page was closed before the phone had the picture: the words stand in the form again.
    const returned = await field.inputValue()
    if (returned) gone.add(returned)
    await field.fill(words)
    const fault = { method: 'POST', path: kind.path, drop: chance.pick(['before', 'after'] as const) }
    if (isTakenBack) await controls.misbehave(fault)
    else if (chance.happens(0.5)) await controls.misbehave({ ...fault, times: 1 })
    await kind.send(phone)
    sent.push(words)
    if (isTakenBack) {
      await kind.takeBack(phone, words)
      gone.add(words)
      if (chance.happens(0.5)) await context.setOffline(true)
    }
    // The moment at which the app is closed.
    await phone.waitForTimeout(chance.below(1_000))
    await phone.close()
    await context.setOffline(false)
    await controls.behave()
  }

  /** The names by the way that they were sent, which each has a line of its own: the oldest first. */
  const inLines = (all: readonly string[]) => names.map(name => all.filter(words => words.startsWith(name)))
  const seen = async () => {
    const lists = [`chats/${chats[0].id}/messages`, `posts/${postId}/comments`, `users/${mira.id}/posts`]
    const pages = await Promise.all(lists.map(list => controls.as('anna', 'GET', `${list}?limit=100`)))
    const stories = await controls.as('anna', 'GET', `users/${mira.id}/stories`)
    const things: { text?: string; caption?: string; deletedAt?: string }[] = [
      ...pages.flatMap(({ items }) => items.reverse()),
      ...stories,
    ]
    return inLines(
      things.flatMap(({ text, caption, deletedAt }) => (deletedAt ? [] : (text ?? caption ?? ''))),
    )
  }
  const last = await context.newPage()
  await last.goto(`${controls.address}/settings`)
  await expect.poll(seen).toEqual(inLines(sent.filter(words => !gone.has(words))))
  // The phone has nothing left that could still come.
  await expect(async () => {
    await button(last, 'Sign out').first().tap()
    const question = last.getByRole('alertdialog')
    await question.waitFor()
    const isDone = await question.getByText("To sign in again, we'll send a code to your email.").isVisible()
    await question.getByRole('button', { name: 'Cancel' }).tap()
    expect(isDone).toBe(true)
  }).toPass()
  expect(await seen()).toEqual(inLines(sent.filter(words => !gone.has(words))))
})
