import type { Page } from '@playwright/test'
import { type Controls, expect, signIn, standsStill, test } from './tavo'

type Point = readonly [x: number, y: number]

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })
const field = (page: Page) => page.getByRole('textbox', { name: 'Message…' })
const row = (page: Page, text: string) =>
  page.getByRole('listitem').filter({ has: page.getByText(text, { exact: true }) })

/**
 * The finger goes at once, or it would ask for the menu, and rests before it leaves: no swing follows, which would swallow
 * the next tap.
 */
async function drag(page: Page, ...way: Point[]) {
  const devtools = await page.context().newCDPSession(page)
  const rest = (frames: number) =>
    page.evaluate(async frames => {
      for (let i = 0; i < frames; i++) await new Promise(requestAnimationFrame)
    }, frames)
  const start = Date.now() / 1000
  for (const [place, [x, y]] of way.entries()) {
    await devtools.send('Input.dispatchTouchEvent', {
      type: place ? 'touchMove' : 'touchStart',
      touchPoints: [{ x, y }],
      timestamp: start + place * 0.03,
    })
    await rest(place === way.length - 1 ? 15 : 2)
  }
  await devtools.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] })
}

/** Tom, who writes to Mira without a phone. */
async function tomOf(controls: Controls) {
  const ask = (method: string, path: string, body?: object) => controls.as('tom.hale', method, path, body)
  const [from, to] = [(await ask('GET', 'profiles/tom.hale')).id, (await ask('GET', 'profiles/mira')).id]
  const chat = await ask('POST', 'chats/direct', { userId: to })
  const say = async (message: object): Promise<string> =>
    (await controls.ask('POST', 'messages', { from, to, ...message }))[0]
  return { ask, say, path: `chats/${chat.id}` }
}

test('an answer leads to a message of last month, and shows on both phones how it is now', async ({
  page,
  browser,
  controls,
}) => {
  const tom = await tomOf(controls)
  const original = await tom.say({ text: 'The key is under the mat' })
  await tom.say({ text: 'Later', count: 90 })
  await tom.say({ text: 'Remember?', replyToId: original })
  await signIn(page, controls)
  await page.goto(`/${tom.path}`)
  await row(page, 'Remember?').getByRole('button', { name: 'The key is under the mat' }).tap()
  const found = row(page, 'The key is under the mat').getByRole('paragraph').first()
  await expect(found).toBeInViewport()
  await standsStill(found)

  const { x, y } = (await found.boundingBox())!
  // Who began to scroll answers nobody, wherever the finger goes then.
  await drag(page, [x + 9, y + 9], [x + 9, y + 40], [x + 9, y + 60], [x + 90, y + 60], [x + 150, y + 60])
  await standsStill(found)
  await expect(page.getByText('Reply to message')).toHaveCount(0)
  const { y: now } = (await found.boundingBox())!
  await drag(page, [x + 9, now + 9], [x + 30, now + 9], [x + 60, now + 9], [x + 90, now + 9])
  await expect(page.getByText('Reply to message')).toBeVisible()
  await expect(field(page)).toBeFocused()
  await field(page).fill('Found it')
  await button(page, 'Send').tap()
  await expect(page.getByText('Reply to message')).toHaveCount(0)
  await expect(row(page, 'Found it')).toBeInViewport()

  const context = await browser.newContext()
  const toms = await context.newPage()
  await signIn(toms, controls, 'tom.hale')
  await toms.goto(`/${tom.path}`)
  for (const text of ['The key is under the mat', 'The key is in the pot', 'Message deleted']) {
    if (text.endsWith('pot')) await tom.ask('PATCH', `${tom.path}/messages/${original}`, { text })
    if (text.endsWith('deleted')) await tom.ask('DELETE', `${tom.path}/messages/${original}`)
    for (const phone of [page, toms])
      await expect(row(phone, 'Found it').getByRole('button', { name: text })).toBeVisible()
  }
  await context.close()
})
