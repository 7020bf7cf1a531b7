import type { Locator, Page } from '@playwright/test'
import { expect, signIn, standsStill } from './tavo'
import { test } from './two_phones'

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })
const field = (page: Page) => page.getByRole('textbox', { name: 'Message…' })
const bubble = (page: Page, text: string) =>
  page.getByRole('listitem').filter({ has: page.getByText(text, { exact: true }) })

/** What a screen reader says without being asked. */
const news = (page: Page, text: string) => page.getByRole('status').getByText(text, { exact: true })

async function write(page: Page, text: string) {
  await field(page).fill(text)
  await button(page, 'Send').tap()
  await expect(field(page)).toHaveValue('')
}

/** The last words in the conversation, each bubble's own. */
const lastWords = (page: Page, count: number) =>
  page.evaluate(
    count =>
      [...document.querySelectorAll('li[aria-posinset]')]
        .filter(row => !row.closest('[inert]'))
        .slice(-count)
        .map(row => row.querySelector('p')!.textContent),
    count,
  )

async function openChat(page: Page, name: string) {
  await page.goto('/chats')
  await page.getByRole('button', { name }).tap()
  await field(page).waitFor()
}

async function hold(page: Page, text: string) {
  await bubble(page, text).getByText(text).click({ button: 'right' })
}

test('two members write to each other while the line of one comes and goes', async ({
  page,
  toms,
  controls,
}) => {
  await signIn(page, controls)
  await page.goto('/users/tom.hale')
  await button(page, 'Message').tap()
  await openChat(toms, 'Мира Левина')
  await write(page, 'Are you there?')
  await expect(bubble(toms, 'Are you there?')).toBeVisible()
  await expect(news(toms, 'Мира Левина: Are you there?')).toHaveCount(1)
  await expect(bubble(page, 'Are you there?').getByRole('img', { name: 'Read' })).toBeVisible()

  await field(toms).pressSequentially('Yes')
  await expect(page.getByText('typing…')).toBeVisible()
  await toms.context().setOffline(true)
  await controls.ask('POST', 'sockets', { memberId: await controls.idOf('tom.hale'), cut: true })
  await button(toms, 'Send').tap()
  await write(toms, 'In a tunnel')
  await expect(bubble(toms, 'In a tunnel').getByRole('img', { name: 'Sending' })).toBeVisible()
  for (const text of ['Hello?', 'Tom?']) await write(page, text)
  // What Tom wrote goes as soon as he has a line again: by then hers must have arrived.
  await expect(bubble(page, 'Tom?').getByRole('img', { name: 'Sent' })).toBeVisible()

  // Out of the tunnel the app starts anew, and has forgotten nothing.
  await toms.context().setOffline(false)
  await toms.reload()
  for (const phone of [page, toms]) {
    await expect(bubble(phone, 'In a tunnel').getByRole('img', { name: 'Sending' })).toHaveCount(0)
    await expect
      .poll(() => lastWords(phone, 5))
      .toEqual(['Are you there?', 'Hello?', 'Tom?', 'Yes', 'In a tunnel'])
  }
})

test('of a book that is pasted, a message takes what it can hold', async ({ page, controls, context }) => {
  await context.grantPermissions(['clipboard-read', 'clipboard-write'], { origin: controls.address })
  await signIn(page, controls)
  await openChat(page, 'Tom Hale')
  await field(page).pressSequentially('Before')
  await field(page).press('Shift+ArrowLeft')
  // What stands there as the browser tells of it, it has laid out.
  await field(page).evaluate((field: HTMLTextAreaElement) => {
    const note = () => void (field.dataset.laidOut = `${field.value.length}`)
    field.addEventListener('input', note, { capture: true, once: true })
  })
  await page.evaluate(() => navigator.clipboard.writeText('я👩‍👩‍👧'.repeat(30_000)))
  await page.keyboard.press('Control+V')
  // An emoji is one of the 4000 letters, and this one eight units long.
  await expect(field(page)).toHaveAttribute('data-laid-out', `${'Befor'.length + 1997 * 9 + 1}`)
  expect(await field(page).inputValue()).toBe(`Befor${'я👩‍👩‍👧'.repeat(1997)}я`)
  await page.keyboard.press('Control+Z')
  await expect(field(page)).toHaveValue('Before')
})

test('a word that is still being chosen may be longer than its field, which then keeps what fits', async ({
  page,
  controls,
}) => {
  await controls.configure({ chat: { messageMax: 5 } })
  await signIn(page, controls)
  await openChat(page, 'Tom Hale')
  const keyboard = await page.context().newCDPSession(page)
  const compose = (text: string) =>
    keyboard.send('Input.imeSetComposition', { text, selectionStart: text.length, selectionEnd: text.length })
  await field(page).pressSequentially('abc')
  for (const text of ['に', 'にほ', 'にほん', '日本']) await compose(text)
  await keyboard.send('Input.insertText', { text: '日本' })
  await expect(field(page)).toHaveValue('abc日本')

  await field(page).press('Backspace')
  await compose('ещё')
  await expect(field(page)).toHaveValue('abc日ещё')
  await field(page).blur()
  await expect(field(page)).toHaveValue('abc日е')

  await field(page).press('Backspace')
  await compose('ещё')
  await button(page, 'Send').tap()
  await expect(field(page)).toHaveValue('')
  await expect(bubble(page, 'abc日е')).toBeVisible()
})

test('names and words that are read from the right begin there', async ({ page, controls }) => {
  const displayName = 'אברהם יצחק בן יעקב משה הכהן מירושלים עיר הקודש'
  const { id: from } = await controls.ask('POST', 'members', { username: 'avraham', displayName })
  await signIn(page, controls)
  const to = await controls.idOf('mira')
  await controls.ask('POST', 'messages', { from, to, text: 'מה שלומך?' })
  await page.goto('/chats')
  /** How far the first and the last letter are from the right edge of what is seen. */
  const ends = (text: string) =>
    page
      .getByText(text)
      .last()
      .evaluate((box, text) => {
        const letter = document.createRange()
        const words = box.firstChild!
        const start = words.textContent!.indexOf(text)
        const { right, width } = box.getBoundingClientRect()
        return [start, start + text.length - 1].map(at => {
          letter.setStart(words, at)
          letter.setEnd(words, at + 1)
          return (right - letter.getBoundingClientRect().right) / width
        }) as [number, number]
      }, text)
  await page.getByText(displayName).waitFor()
  const [firstOfName, lastOfName] = await ends(displayName)
  expect(firstOfName).toBeCloseTo(0, 1)
  expect(lastOfName).toBeGreaterThan(1)
  await page.getByText(displayName).tap()
  await field(page).waitFor()
  const [firstOfWords, questionMark] = await ends('מה שלומך?')
  expect(questionMark).toBeGreaterThan(firstOfWords)

  // Behind a word of the app, too.
  await controls.ask('POST', 'messages', { from: to, to: from, text: 'בסדר, ואתה?' })
  await page.goto('/chats')
  await expect(page.getByText('You: ').first()).toContainText('ואתה?')
  const [firstOfAnswer, itsQuestionMark] = await ends('בסדר, ואתה?')
  expect(itsQuestionMark).toBeGreaterThan(firstOfAnswer)
})

test('a refused message waits between two good ones, and goes when it may', async ({ page, controls }) => {
  await signIn(page, controls)
  await openChat(page, 'Tom Hale')
  await write(page, 'One')
  await expect(bubble(page, 'One').getByRole('img', { name: 'Sent' })).toBeVisible()
  await controls.misbehave({
    path: '/v1/chats/*',
    method: 'POST',
    status: 403,
    body: { code: 'cannot_message' },
  })
  await write(page, 'Two')
  await expect(bubble(page, 'Two')).toContainText("Not sent: You can't message this person")
  await expect(news(page, 'Not sent')).toHaveCount(1)
  await controls.behave()
  await write(page, 'Three')
  await expect(bubble(page, 'Three').getByRole('img', { name: 'Sent' })).toBeVisible()
  expect(await lastWords(page, 3)).toEqual(['One', 'Three', 'Two'])
  await page.reload()
  await bubble(page, 'Two').getByRole('button').tap()
  await expect(bubble(page, 'Two').getByRole('img', { name: 'Sent' })).toBeVisible()
})

test('a correction and a deletion show on both sides', async ({ page, toms, controls }) => {
  await signIn(page, controls)
  await openChat(page, 'Tom Hale')
  await openChat(toms, 'Мира Левина')
  await write(page, 'See you at fife')
  await expect(bubble(toms, 'See you at fife')).toBeVisible()
  await hold(page, 'See you at fife')
  await button(page, 'Edit').tap()
  await expect(field(page)).toHaveValue('See you at fife')
  await expect(field(page)).toBeFocused()
  // The change shows at once, and outlasts the page and a dead line.
  await controls.misbehave({ path: '/v1/chats/*', method: 'PATCH', drop: 'before' })
  await field(page).fill('See you at five')
  await button(page, 'Send').tap()
  await expect(field(page)).toHaveValue('')
  await expect(bubble(page, 'See you at five')).toBeVisible()
  await page.reload()
  // Nobody else can read it yet.
  await expect(bubble(page, 'See you at five').getByRole('img', { name: 'Sending' })).toBeVisible()
  await hold(page, 'See you at five')
  await button(page, 'Edit').tap()
  await field(page).fill('See you at five!')
  await controls.behave()
  await button(page, 'Send').press('Enter')
  await expect(field(page)).toHaveValue('')
  await expect(field(page)).toBeFocused()
  for (const phone of [page, toms]) await expect(bubble(phone, 'See you at five!')).toContainText('edited')
  await hold(toms, 'See you at five!')
  await expect(button(toms, 'Copy')).toBeVisible()
  await expect(button(toms, 'Delete for everyone')).toHaveCount(0)
  await toms.goBack()

  await hold(page, 'See you at five!')
  await button(page, 'Delete for everyone').tap()
  await page.getByRole('alertdialog').getByRole('button', { name: 'Delete' }).tap()
  for (const phone of [page, toms]) await expect.poll(() => lastWords(phone, 1)).toEqual(['Message deleted'])
})

test('a long history is read while new messages come in', async ({ page, controls }) => {
  await signIn(page, controls)
  await openChat(page, 'Sofia Marques')
  const scroller = page.locator('ul:has(li[aria-posinset])').last().locator('..')
  const rows = scroller.getByRole('listitem')
  // Far back: each ride brings older pages.
  for (let ride = 0; ride < 12; ride++) {
    await scroller.evaluate(box => box.scrollBy(0, -2500))
    await expect.poll(() => scroller.evaluate(box => box.scrollTop)).toBeGreaterThan(300)
  }
  /** How many pixels below the top of the screen this row is now. */
  const placeOf = (row: Locator) =>
    row.evaluate(each => each.getBoundingClientRect().top - each.closest('ul')!.parentElement!.offsetTop)
  const inView = await scroller.evaluate(box => {
    const { top } = box.getBoundingClientRect()
    return [...box.querySelectorAll('li[aria-posinset]')]
      .find(each => each.getBoundingClientRect().top >= top)!
      .querySelector('time')!.textContent
  })
  const read = rows.filter({ has: page.getByText(inView, { exact: true }) })
  await standsStill(read)
  const place = await placeOf(read)
  const [from, to] = [await controls.idOf('sofia.marques'), await controls.idOf('mira')]
  await controls.ask('POST', 'messages', { from, to, count: 30, text: 'News' })
  // The newest message stands already in the list, below the screen.
  await expect(page.locator('li').filter({ hasText: 'News 30' })).toHaveCount(1)
  expect(Math.abs((await placeOf(read)) - place)).toBeLessThanOrEqual(1)
  expect(await rows.count()).toBeLessThan(80)
  await scroller.evaluate(box => box.scrollTo(0, box.scrollHeight))
  await expect(bubble(page, 'News 30')).toBeVisible()
})

test.describe('once the app is kept on the phone', () => {
  test.use({ serviceWorkers: 'allow' })

  test('without a network the conversations stand there, and in each what waits to be sent', async ({
    page,
    controls,
  }) => {
    await signIn(page, controls)
    await openChat(page, 'Tom Hale')
    await write(page, 'Arrived')
    await expect(bubble(page, 'Arrived').getByRole('img', { name: 'Sent' })).toBeVisible()
    await page.evaluate(() => navigator.serviceWorker.ready)
    await page.context().setOffline(true)
    await write(page, 'Not yet')
    await page.reload()
    await expect.poll(() => lastWords(page, 2)).toEqual(['Arrived', 'Not yet'])
    await page.goto('/chats')
    const chats = page.getByRole('listitem')
    await expect(chats.first()).toContainText('You: Arrived')
    await expect(chats.nth(1)).toContainText('Вера Соколова')
    await expect(button(page, 'Retry')).toHaveCount(0)
    // This conversation was never opened before.
    await chats.nth(1).getByRole('button').tap()
    await write(page, 'Нет сети')
    await expect(bubble(page, 'Нет сети').getByRole('img', { name: 'Sending' })).toBeVisible()
    await button(page, 'Back').tap()
    await page.context().setOffline(false)
    for (const text of ['Not yet', 'Нет сети'])
      await expect(chats.filter({ hasText: `You: ${text}` })).toBeVisible()
  })
})

test('without a live line, all lists and counts know what the member has read and written', async ({
  page,
  controls,
}) => {
  const { id: to } = await controls.ask('POST', 'members', { username: 'nora' })
  for (const name of ['Eva', 'Max']) {
    const { id: from } = await controls.ask('POST', 'members', { displayName: name })
    await controls.ask('POST', 'messages', { from, to, count: 2, text: `From ${name}` })
  }
  await page.routeWebSocket(/./, socket => socket.close())
  await signIn(page, controls, 'nora')
  await page.getByRole('navigation').getByRole('button', { name: 'Home', exact: true }).tap()
  await page.getByRole('button', { name: 'Messages: 4' }).tap()
  const chats = page.getByRole('listitem')
  await expect(chats).toContainText([/Max.*2$/, /Eva.*2$/])
  const isRead = page.waitForResponse(answer => answer.url().endsWith('/read') && answer.ok())
  await chats.last().getByRole('button').tap()
  await isRead
  await write(page, 'Read and answered')
  await expect(bubble(page, 'Read and answered').getByRole('img', { name: 'Sent' })).toBeVisible()
  await button(page, 'Back').tap()
  await expect(chats).toContainText([/EvaYou: Read and answered\d\d:\d\d$/, /Max.*2$/])
  await button(page, 'Back').tap()
  await expect(page.getByRole('button', { name: 'Messages: 2' })).toBeVisible()
})

test('only what was seen is read, and a burst with one request', async ({ page, controls }) => {
  await signIn(page, controls)
  await openChat(page, 'Tom Hale')
  const reads = async () =>
    (await controls.requests('/v1/chats/*')).filter(({ path }) => path.endsWith('/read'))
  await expect.poll(async () => (await reads()).length).toBe(1)
  const [from, to] = [await controls.idOf('tom.hale'), await controls.idOf('mira')]
  const say = (text: string) => controls.ask('POST', 'messages', { from, to, count: 8, text })

  await page.getByRole('button', { name: 'Tom Hale' }).tap()
  await page.getByRole('heading', { name: 'Tom Hale' }).waitFor()
  await say('Unseen')
  await page.goto('/chats')
  // The text ends with the time of the message, and then the number of unread ones.
  await expect(page.getByRole('listitem').first()).toContainText(/:\d\d8$/)
  expect(await reads()).toHaveLength(1)
  await page.getByRole('button', { name: 'Tom Hale' }).tap()
  await expect.poll(async () => (await reads()).length).toBe(2)
  await say('Seen')
  await expect(bubble(page, 'Seen 8')).toBeVisible()
  await expect.poll(async () => (await reads()).length).toBe(3)
  await button(page, 'Back').tap()
  await expect(page.getByRole('listitem').first()).toContainText(/:\d\d$/)
})

test('what one account has not sent yet shows to no other, and goes out when its writer returns', async ({
  page,
  controls,
}) => {
  await signIn(page, controls)
  await openChat(page, 'Tom Hale')
  await controls.misbehave({ path: '/v1/chats/*', method: 'POST', status: 503 })
  await write(page, 'A secret')
  await signIn(page, controls, 'vera.sokolova')
  await page.goto('/chats')
  await expect(page.getByRole('button', { name: 'Мира Левина' })).toBeVisible()
  await controls.behave()
  await page.getByRole('button', { name: 'Мира Левина' }).tap()
  await field(page).waitFor()
  await expect(page.getByText('A secret')).toHaveCount(0)
  expect(
    (await controls.requests('/v1/chats/*')).filter(
      ({ path, status }) => path.endsWith('/messages') && status === 200,
    ),
  ).not.toContainEqual(expect.objectContaining({ method: 'POST' }))
  await signIn(page, controls)
  await openChat(page, 'Tom Hale')
  await expect(bubble(page, 'A secret').getByRole('img', { name: 'Sent' })).toBeVisible()
})

test('"Send" tapped twice is one message, and a moving picture goes with Tavo+', async ({
  page,
  controls,
}) => {
  await signIn(page, controls)
  await openChat(page, 'Tom Hale')
  await field(page).fill('Once')
  const send = button(page, 'Send')
  await Promise.all([send.dispatchEvent('click'), send.dispatchEvent('click')])
  await expect(bubble(page, 'Once').getByRole('img', { name: 'Sent' })).toBeVisible()
  await expect(bubble(page, 'Once')).toHaveCount(1)
  await button(page, 'Emoji').tap()
  await button(page, '😀').tap()
  await button(page, 'Done').tap()
  await expect(field(page)).toHaveValue('😀')
  await expect(page.getByRole('dialog')).toHaveCount(0)
  expect(await lastWords(page, 1)).toEqual(['Once'])
  await button(page, 'Emoji').tap()
  await button(page, 'GIFs').tap()
  await button(page, 'Accordion').tap()
  const sent = page.getByRole('listitem').getByRole('img', { name: 'Accordion' })
  await expect(sent).toBeVisible()
  // It moves only when asked to, as all journeys want it.
  const moving = page.getByRole('listitem').locator('img[alt="Accordion"]')
  await expect(moving).toHaveCount(0)
  await sent.tap()
  await expect(moving).toBeVisible()

  // The chat is closed to the member while they choose the next one.
  await button(page, 'Emoji').tap()
  await button(page, 'GIFs').tap()
  const id = await controls.idOf('mira')
  await controls.as('tom.hale', 'PUT', `blocks/${id}`)
  await expect(page.getByText("You can't send messages in this chat")).toBeAttached()
  await button(page, 'Accordion').tap()
  await expect(page.getByRole('dialog')).toHaveCount(0)
  await expect(sent).toHaveCount(1)
})

test('whatever is lost, each message arrives once, and those of each writer in their order', async ({
  page,
  toms,
  controls,
}) => {
  const ask = (path: string) => controls.as('mira', 'GET', `chats${path}`)
  const chats: { id: string; peer: { username: string } }[] = (await ask('')).items
  const [tom, eva] = ['tom.hale', 'eva.chernova'].map(
    username => chats.find(({ peer }) => peer?.username === username)!.id,
  )
  await signIn(page, controls)
  const accidents = [
    () => controls.misbehave({ path: '/v1/chats/*', method: 'POST', drop: 'after', times: 2 }),
    () => controls.ask('POST', 'sockets', { cut: true }),
    () => controls.misbehave({ path: '/v1/chats/*', drop: 'before', times: 3 }),
    () => page.reload(),
    () => controls.misbehave({ path: '/v1/chats/*', status: 503, times: 3 }),
    () => toms.reload(),
  ]
  const written = { mira: [] as string[], tom: [] as string[], eva: [] as string[] }
  const say = async (phone: Page, chat: string, whose: keyof typeof written) => {
    if (!phone.url().endsWith(chat)) await phone.goto(`/chats/${chat}`)
    const text = `${whose} ${written[whose].length + 1}`
    written[whose].push(text)
    await write(phone, text)
  }
  for (const [i, happen] of [...accidents, ...accidents].entries()) {
    await Promise.all([
      say(page, i % 3 === 2 ? eva! : tom!, i % 3 === 2 ? 'eva' : 'mira'),
      say(toms, tom!, 'tom'),
    ])
    await happen()
    await say(page, i % 3 === 2 ? eva! : tom!, i % 3 === 2 ? 'eva' : 'mira')
  }
  await controls.behave()
  await controls.ask('POST', 'sockets', { cut: true })

  const arrived = async (chat: string, whose: keyof typeof written) => {
    const { items }: { items: { text: string }[] } = await ask(`/${chat}/messages`)
    return items.flatMap(({ text }) => (text.startsWith(`${whose} `) ? text : [])).reverse()
  }
  await expect.poll(() => arrived(tom!, 'mira')).toEqual(written.mira)
  await expect.poll(() => arrived(tom!, 'tom')).toEqual(written.tom)
  await expect.poll(() => arrived(eva!, 'eva')).toEqual(written.eva)
  await page.goto(`/chats/${tom}`)
  const count = written.mira.length + written.tom.length
  const all = (await ask(`/${tom}/messages`)).items.map(({ text }: { text: string }) => text).reverse()
  for (const phone of [page, toms]) {
    await expect.poll(() => lastWords(phone, count)).toEqual(all.slice(-count))
    await expect(phone.getByRole('img', { name: 'Sending' })).toHaveCount(0)
  }
})
