import type { Page } from '@playwright/test'
import { filming } from './fake_camera'
import { expectPicture } from './streams'
import { expect, signIn } from './tavo'
import { test } from './two_phones'

test.use(filming)

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })
const chat = (page: Page) => page.getByRole('log')

async function goLive(page: Page) {
  await page.goto('/live/new')
  await page.getByRole('textbox', { name: 'Stream title' }).fill('Evening songs')
  await button(page, 'Go live').tap()
  await expect(button(page, 'End')).toBeVisible()
}

async function watch(page: Page) {
  await page.goto('/live')
  await page.getByRole('button', { name: 'Evening songs' }).tap()
  await expectPicture(page)
}

async function say(page: Page, text: string) {
  await page.getByRole('textbox', { name: 'Say something…' }).fill(text)
  await page.keyboard.press('Enter')
}

test('a moderator keeps order in a chat, and both sides see it at once', async ({
  page,
  toms,
  browser,
  controls,
}) => {
  await controls.ask('POST', 'members', { username: 'anna', displayName: 'Anna Karenina' })
  const annas = await (await browser.newContext()).newPage()
  await signIn(annas, controls, 'anna')
  await signIn(page, controls)
  await goLive(page)
  for (const each of [toms, annas]) await watch(each)
  await say(toms, 'Good evening')
  await button(page, 'Tom Hale Good evening').tap()
  await button(page, 'Make a moderator').tap()
  await expect(toms.getByText("You're a chat moderator now")).toBeVisible()

  await say(annas, 'Buy followers')
  await button(toms, 'Anna Karenina Buy followers').tap()
  await button(toms, "Delete Anna Karenina's message").tap()
  for (const each of [page, annas]) await expect(chat(each)).not.toContainText('Buy followers')
  await say(annas, 'Why not?')
  await button(toms, 'Anna Karenina Why not?').tap()
  await button(toms, "Don't let them write").tap()
  await button(toms, 'For 10 minutes').tap()
  await expect(annas.getByText(/You can't write in the chat until \d\d:\d\d/)).toBeVisible()

  await button(toms, 'Anna Karenina Why not?').tap()
  await button(toms, 'Remove from this stream').tap()
  await button(toms, 'Remove from this stream').last().tap()
  await expect(annas.getByText('You were removed from the stream')).toBeVisible()
  await annas.getByRole('main').getByRole('button', { name: 'Close' }).tap()
  await expect(annas.getByRole('listitem').first()).toBeVisible()
  await expect(annas.getByText('Evening songs')).toBeHidden()

  await button(page, 'Viewers: 1').tap()
  const removed = page.getByText('Removed from this stream')
  await expect(removed).toBeVisible()
  await button(page, 'More').nth(-2).tap()
  await button(page, 'Let back to this stream').tap()
  await expect(removed).toBeHidden()
  await watch(annas)
  await annas.context().close()
})

test('whoever is on air has the chat read aloud, until they have heard enough', async ({
  page,
  toms,
  controls,
}) => {
  // No browser that is driven by a program has a voice. This one speaks as long as it is let.
  await page.addInitScript({
    content: `
      globalThis.said = []
      globalThis.SpeechSynthesisUtterance = class extends EventTarget {
        constructor(text) { super(); this.text = text }
      }
      Object.defineProperty(globalThis, 'speechSynthesis', {
        value: Object.assign(new EventTarget(), {
          getVoices: () => [{ lang: 'en_US', localService: true }],
          speak: ({ text }) => said.push(text),
          cancel: () => said.push('silence'),
        }),
      })`,
  })
  const expectSaid = (...said: string[]) => expect.poll(() => page.evaluate('said')).toEqual(said)
  await signIn(page, controls)
  await goLive(page)
  await watch(toms)
  await say(toms, 'Hello')
  await expect(chat(page)).toContainText('Hello')
  const readAloud = page.getByRole('switch', { name: 'Read the whole chat aloud' })
  await button(page, 'More').tap()
  await readAloud.tap()
  await expect(readAloud).toBeChecked()
  await say(toms, 'Louder, please')
  await expectSaid('Tom Hale: Louder, please')
  await readAloud.tap()
  await expectSaid('Tom Hale: Louder, please', 'silence')
  await page.goBack()
  await say(toms, 'Still there?')
  await expect(chat(page)).toContainText('Still there?')
  await expectSaid('Tom Hale: Louder, please', 'silence')
})
