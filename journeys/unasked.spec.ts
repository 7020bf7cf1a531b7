// What somebody else opens while a member does something.
import { middleOf } from './fingers'
import { moving } from './journey'
import { type Controls, expect, hearsNews, seenUntil, signIn, stopTime, test } from './tavo'

const surprises: [string, string, (controls: Controls, mira: string) => Promise<unknown>][] = [
  [
    'a call',
    'Decline',
    (controls, userId) =>
      controls.as('tom.hale', 'POST', 'calls', { userId, kind: 'AUDIO', protocol: 'presence-v1' }),
  ],
  [
    'a notice',
    'Got it',
    (controls, memberId) => controls.ask('POST', 'sanctions', { memberId, type: 'WARNING', reason: 'Spam' }),
  ],
  [
    'news',
    'Close',
    async (controls, to) =>
      controls.ask('POST', 'messages', {
        from: await controls.idOf('kenji.mori'),
        to,
        text: 'Are you there?',
      }),
  ],
]

for (const [what, answer, open] of surprises)
  test(`${what} in the middle of a message takes no tap and no letter at first`, async ({
    page,
    controls,
  }) => {
    const id = await controls.idOf('mira')
    await page.clock.install()
    await signIn(page, controls)
    await page.goto('/chats')
    await page.getByRole('button', { name: 'Tom Hale' }).tap()
    const field = page.getByPlaceholder('Message…')
    await field.tap()
    await page.keyboard.type('Hel')
    await page.getByRole('status', { name: 'News' }).waitFor({ state: 'attached' })
    await hearsNews(controls, id)

    await stopTime(page)
    await open(controls, id)
    const button = page.getByRole('button', { name: answer, exact: true })
    // While the clock stands still, nothing is told or drawn.
    await expect(async () => {
      await page.clock.runFor(20)
      await expect(button).toBeVisible({ timeout: 100 })
    }).toPass({ intervals: [0] })
    await expect(button).toBeDisabled()
    await page.touchscreen.tap(...(await middleOf(button)))
    await page.keyboard.type('lo')
    await expect(field).toHaveValue('Hello')
    await page.clock.resume()
    await button.tap()
    await expect(button).toHaveCount(0)
    await expect(field).toHaveValue('Hello')
  })

test('a tap for news that have just gone is none for what lay below them', async ({ page, controls }) => {
  const id = await controls.idOf('mira')
  await page.clock.install()
  await signIn(page, controls)
  await page.goto('/chats')
  await page.getByRole('button', { name: 'Tom Hale' }).tap()
  await page.getByRole('status', { name: 'News' }).waitFor({ state: 'attached' })
  await hearsNews(controls, id)
  const back = page.getByRole('button', { name: 'Back' }).last()
  const place = await middleOf(back)
  const news = page.getByRole('status', { name: 'News' }).getByText('Are you there?')

  await stopTime(page)
  await controls.ask('POST', 'messages', {
    from: await controls.idOf('kenji.mori'),
    to: id,
    text: 'Are you there?',
  })
  for (const visible of [true, false])
    await expect(async () => {
      await page.clock.runFor(100)
      await expect(news).toBeVisible({ visible, timeout: 100 })
    }).toPass({ intervals: [0] })
  await page.touchscreen.tap(...place)
  await page.clock.resume()
  await expect(page.getByPlaceholder('Message…')).toBeVisible()
  await back.tap()
  await expect(page.getByPlaceholder('Message…')).toHaveCount(0)
})

test.describe(() => {
  test.use(moving)

  test('news go as they come, and not in a blink', async ({ page, controls }) => {
    const id = await controls.idOf('mira')
    await signIn(page, controls)
    const news = page.getByRole('status', { name: 'News' })
    await news.waitFor({ state: 'attached' })
    await hearsNews(controls, id)
    await controls.ask('POST', 'messages', {
      from: await controls.idOf('kenji.mori'),
      to: id,
      text: 'Are you there?',
    })
    await expect(news.locator('> *')).toHaveCSS('opacity', '1')
    const seen = seenUntil(page, 'gone', () => {
      const banner = document.querySelector('[role="status"][aria-label="News"] > *')
      if (!banner) return 'gone'
      return getComputedStyle(banner).opacity === '1' ? 'there' : 'on its way'
    })
    await news.getByRole('button', { name: 'Close' }).tap()
    expect(await seen).toEqual(['there', 'on its way', 'gone'])
  })
})
