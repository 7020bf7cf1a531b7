import type { Page } from '@playwright/test'
import { filming } from './fake_camera'
import { middleOf, tapTwice } from './fingers'
import { begunStream, expectPicture, goLive, say, watch } from './streams'
import { expect, signIn, standsStill } from './tavo'
import { test } from './two_phones'

test.use(filming)

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })
const chat = (page: Page) => page.getByRole('log')

test('a moderator keeps order in a chat, and both sides see it at once', async ({
  page,
  toms,
  annas,
  controls,
}) => {
  await signIn(page, controls)
  await goLive(page)
  for (const each of [toms, annas]) await watch(each)
  await say(toms, 'Good evening')
  await button(page, 'Tom Hale Good evening').tap()
  await button(page, 'Mention').tap()
  await expect(page.getByRole('textbox', { name: 'Say something…' })).toBeFocused()
  await page.keyboard.type('Welcome!')
  await page.keyboard.press('Enter')
  await expect(chat(toms)).toContainText('@tom.hale Welcome!')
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
  // Shortly before midnight, a date stands before the time.
  await expect(annas.getByText(/You can't write in the chat until .*\d\d:\d\d/)).toBeVisible()

  // The host is not told of what a moderator does: each look asks, and shows a late answer the next time.
  await expect(async () => {
    await button(page, 'Anna Karenina Why not?').tap()
    await expect(button(page, 'Open profile')).toBeVisible()
    const isKnown = await button(page, 'Let them write')
      .waitFor({ timeout: 1_000 })
      .then(
        () => true,
        () => false,
      )
    await page.goBack()
    await expect(button(page, 'Open profile')).toBeHidden()
    expect(isKnown).toBe(true)
  }).toPass()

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
  await page.goBack()
  await watch(annas)

  // A warning reaches her in another stream, too.
  await annas.goto('/live')
  await annas.getByRole('button', { name: 'Ask me anything' }).tap()
  await expect(annas.getByRole('textbox', { name: 'Say something…' })).toBeVisible()
  await button(page, 'Anna Karenina Why not?').tap()
  await button(page, 'Warn').tap()
  await expect(annas.getByText('Stream warning')).toBeVisible()
})

test('by keys, viewers and hosts get at what can be done about each line', async ({
  page,
  toms,
  controls,
}) => {
  await signIn(page, controls)
  await goLive(page)
  await watch(toms)
  for (const text of ['Good evening', 'How are you?']) await say(page, text)
  await say(toms, 'Hello')
  for (const [phone, keys, words, choice] of [
    [toms, ['ArrowUp'], 'How are you?', 'Report the message'],
    [page, [], 'Hello', 'Warn'],
  ] as const) {
    await expect(chat(phone)).toContainText('Hello')
    await phone.getByRole('textbox', { name: 'Say something…' }).focus()
    await expect(button(phone, '❤️')).toBeVisible()
    for (const key of ['Shift+Tab', 'Shift+Tab', ...keys]) await phone.keyboard.press(key)
    await expect(chat(phone).locator(':focus')).toContainText(words)
    await phone.keyboard.press('Enter')
    await expect(button(phone, choice)).toBeVisible()
  }
})

test('who is warned without pause reads every word in one place, and is left alone after that', async ({
  page,
  controls,
}) => {
  await signIn(page, controls)
  await goLive(page)
  const { id } = await begunStream(controls)
  const warn = (note: string) => controls.as('tom.hale', 'POST', `live/${id}/host/warning`, { note })
  const warning = page.getByRole('alertdialog', { name: 'A warning from a moderator' })
  for (const note of ['No advertising', 'Keep the music down', 'Keep the music down']) await warn(note)
  await expect(warning.getByRole('paragraph')).toHaveText(['Keep the music down', 'No advertising'])
  // Words that have just come count as unread.
  await expect(warning.locator('p[aria-disabled]')).toHaveCount(0)
  // Before the tap: a busy machine may see late that it is closed.
  const closedAt = Date.now()
  await button(page, 'Got it').tap()
  await expect(warning).toHaveCount(0)

  await warn('And no smoking')
  await expect(warning.getByRole('paragraph')).toHaveText(['And no smoking'])
  expect(Date.now() - closedAt).toBeGreaterThan(8_000)
})

test('two quick taps on anything that can be done about somebody are one request, and no error', async ({
  page,
  controls,
}) => {
  test.slow()
  await signIn(page, controls)
  await goLive(page)
  const { id } = await begunStream(controls)
  const friends = await controls.as('mira', 'GET', `live/${id}/guests/candidates?limit=50`)
  const { username } = friends.items[0].user
  await controls.as(username, 'POST', `live/${id}/chat`, { text: 'Good evening' })
  const devtools = await page.context().newCDPSession(page)
  const sheet = page.getByRole('dialog').or(page.getByRole('alertdialog'))
  const asked = async () =>
    (await controls.requests('/v1/live/*'))
      .filter(({ method, path }) => method !== 'GET' && /viewers|moderators|invites|voiced/.test(path))
      .map(
        ({ method, path, status }) =>
          `${method} ${path
            .split('/')
            .slice(4)
            .join('/')
            .replace(/[\da-f-]{36}/, 'friend')} ${status}`,
      )
  for (const [way, request] of [
    [['Invite on air'], 'PUT guests/invites/friend 200'],
    [['Withdraw the invitation'], 'DELETE guests/invites/friend 200'],
    [['Read their messages aloud'], 'PUT voiced/friend 200'],
    [['Stop reading their messages aloud'], 'DELETE voiced/friend 200'],
    [['Make a moderator'], 'PUT moderators/friend 200'],
    [['Remove as moderator'], 'DELETE moderators/friend 200'],
    [['Warn'], 'POST viewers/friend/warning 200'],
    [["Don't let them write", 'For an hour'], 'PUT viewers/friend/mute 200'],
    [['Let them write'], 'DELETE viewers/friend/mute 200'],
    [['Close my streams to them', 'Close my streams to them'], 'PUT viewers/friend/ban 200'],
    [['Let back to the streams'], 'DELETE viewers/friend/ban 200'],
  ] as const) {
    const before = await asked()
    await page.getByRole('button', { name: 'Good evening' }).tap()
    for (const name of way) {
      const choice = sheet.last().getByRole('button', { name })
      await expect(choice).toBeInViewport({ ratio: 1 })
      await standsStill(choice)
      await tapTwice(devtools, await middleOf(choice), async () => {})
    }
    await expect(sheet).toHaveCount(0)
    await expect.poll(async () => (await asked()).slice(before.length)).toEqual([request])
  }
})

test('whoever is on air has the chat read aloud, until they have heard enough', async ({
  page,
  toms,
  controls,
}) => {
  // A browser that is driven by a program has no voice. This one only notes what it should say.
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

test('whoever is removed while their line is dead sees nothing more of a playlist', async ({
  page,
  controls,
}) => {
  await controls.ask('PUT', 'live', { playback: 'hls' })
  await signIn(page, controls)
  const memberId = await controls.idOf('mira')
  const [{ id, host }] = await controls.as('mira', 'GET', 'live')
  await page.goto(`/live/${id}`)
  await expectPicture(page)
  await controls.ask('POST', 'sockets', { memberId, refuse: 1_000, cut: true })
  await controls.as(host.username, 'PUT', `live/${id}/viewers/${memberId}/ban`)
  await expect(page.getByText('You were removed from the stream')).toBeVisible({ timeout: 20_000 })
  const isPlaying = () =>
    page.locator('video').evaluateAll(all => all.some(each => !(each as HTMLVideoElement).paused))
  await expect.poll(isPlaying).toBe(false)
})
