import type { Page } from '@playwright/test'
import { Chance } from '../service/kit/random'
import { expect, signIn, test } from './tavo'

const rounds = Number(process.env.ROUNDS ?? 8)
const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })

interface Thing {
  readonly page: Page
  /** Writes its name into this field. */
  readonly fill: (label: string) => Promise<void>
}

/** What a member does up to the tap, by the page where they do it. */
const ways = {
  async message({ page, fill }: Thing) {
    await fill('Message…')
    await button(page, 'Send').tap()
  },
  async comment({ page, fill }: Thing) {
    await fill('Add a comment…')
    await button(page, 'Send').tap()
  },
  async answer({ page, fill }: Thing) {
    await fill('Answer Anna…')
    await page.keyboard.press('Enter')
  },
  async post({ page, fill }: Thing) {
    await button(page, 'Add photos or videos').tap()
    await pick(page)
    await fill('Write a caption…')
    await button(page, 'Share').tap()
  },
  async story({ page, fill }: Thing) {
    await pick(page)
    await fill('Write over the photo or video')
    await button(page, 'Share').tap()
  },
}

async function pick(page: Page) {
  const chooser = page.waitForEvent('filechooser')
  await button(page, 'Gallery').tap()
  await (await chooser).setFiles('service/content/photos/coffee.webp')
  await button(page, 'Done').tap()
}

test('whenever the app is closed after a tap, what was sent arrives once, and in order', async ({
  page,
  context,
  controls,
}, info) => {
  test.setTimeout(60_000 + rounds * 30_000)
  const seed = Number(process.env.SEED ?? Date.now() % 100_000)
  info.annotations.push({ type: 'SEED', description: `${seed}` })
  const chance = new Chance(seed)
  const anna = await controls.ask('POST', 'members', { username: 'anna', displayName: 'Anna' })
  const mira = await controls.as('mira', 'GET', 'users/me')
  const [postId] = await controls.ask('POST', 'posts', { authorId: anna.id, count: 1, kind: 'photo' })
  await controls.ask('POST', 'stories', { authorId: anna.id })
  await controls.ask('POST', 'messages', { from: anna.id, to: mira.id, text: 'Hello' })
  const { items: chats } = await controls.as('anna', 'GET', 'chats')
  const chatPath = `chats/${chats[0].id}`
  const places: Record<keyof typeof ways, [page: string, path: string]> = {
    message: [chatPath, '/v1/chats/*'],
    comment: [`posts/${postId}/comments`, '/v1/posts/*'],
    answer: [`stories/${anna.id}`, '/v1/chats/*'],
    post: ['posts/new', '/v1/posts'],
    story: ['stories/new', '/v1/stories'],
  }
  await signIn(page, controls)
  await page.close()

  const sent: string[] = []
  const returned: string[] = []
  for (let round = 0; round < rounds; round++) {
    const way = Object.keys(ways)[round % 5] as keyof typeof ways
    const [place, path] = places[way]
    const name = `${way} ${round}`
    const phone = await context.newPage()
    await phone.goto(`${controls.address}/${place}`)
    const fill = async (label: string) => {
      const field = phone.getByRole('textbox', { name: label })
      // The page was closed before the phone had the picture: the words stand in the form again.
      const words = await field.inputValue()
      if (words) returned.push(words)
      await field.fill(name)
    }
    if (chance.happens(0.5))
      await controls.misbehave({ method: 'POST', path, drop: chance.pick(['before', 'after']), times: 1 })
    await ways[way]({ page: phone, fill })
    sent.push(name)
    await phone.waitForTimeout(chance.below(2_000))
    await phone.close()
  }

  await controls.behave()
  const last = await context.newPage()
  await last.goto(controls.address)
  /** The names by the way that they were sent, which each has a line of its own: the oldest first. */
  const inLines = (names: readonly string[]) =>
    Object.keys(ways).map(way => names.filter(name => name.startsWith(way)))
  const arrived = async () => {
    const lists = [`${chatPath}/messages`, `posts/${postId}/comments`, `users/${mira.id}/posts`]
    const pages = await Promise.all(lists.map(list => controls.as('mira', 'GET', `${list}?limit=100`)))
    const stories = await controls.as('mira', 'GET', `users/${mira.id}/stories`)
    const things: { text?: string; caption?: string }[] = [
      ...pages.flatMap(({ items }) => items.reverse()),
      ...stories,
    ]
    return inLines(things.map(({ text, caption }) => text ?? caption ?? ''))
  }
  await expect.poll(arrived).toEqual(inLines(sent.filter(name => !returned.includes(name))))
})
