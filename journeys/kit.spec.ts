// What every form and every message can rely on, tried on a small app of its own (pages/kit.tsx).
import type { Page } from '@playwright/test'
import { pressTogether } from './fingers'
import { holdBanners } from './held_banners'
import { moving } from './journey'
import { expect, test } from './pages/kit_test'

/** Each call puts fingers on the screen or moves them to these places; a call without places lifts them all. */
async function touching(page: Page) {
  const devtools = await page.context().newCDPSession(page)
  let isDown = false
  return async (...touchPoints: { x: number; y: number; id?: number }[]) => {
    const type = touchPoints.length === 0 ? 'touchEnd' : isDown ? 'touchMove' : 'touchStart'
    isDown = touchPoints.length > 0
    await devtools.send('Input.dispatchTouchEvent', { type, touchPoints })
  }
}

// With motion, since some of these tests are about messages and sheets that follow a finger.
test.use(moving)

test('changes are not lost without a question', async ({ page }) => {
  const form = page.getByRole('heading', { name: 'Form' })
  const question = page.getByRole('alertdialog', { name: 'Discard changes?' })
  const back = page.getByRole('button', { name: 'Back' })

  await page.getByRole('button', { name: 'Edit' }).tap()
  await back.tap()
  await expect(form).toHaveCount(0)

  await page.getByRole('button', { name: 'Edit' }).tap()
  await page.getByRole('textbox', { name: 'Name' }).fill('Maria')
  await back.tap()
  await question.getByRole('button', { name: 'Keep editing' }).tap()
  await expect(question).toHaveCount(0)
  await expect(page.getByRole('textbox', { name: 'Name' })).toHaveValue('Maria')

  await page.getByRole('switch', { name: 'Saving' }).tap()
  await back.tap()
  await page.keyboard.press('Escape')
  await expect(question).toHaveCount(0)
  await expect(form).toBeVisible()
  await page.getByRole('switch', { name: 'Saving' }).tap()

  // The phone's Back asks as the button does, and a second Back answers no.
  await page.keyboard.press('Escape')
  await expect(question).toBeVisible()
  await page.keyboard.press('Escape')
  await expect(question).toHaveCount(0)
  await page.keyboard.press('Escape')
  await question.getByRole('button', { name: 'Discard' }).tap()
  await expect(form).toHaveCount(0)
})

test('a message goes with a flick, and leaves the screen below usable', async ({ page }) => {
  await page.evaluate(holdBanners, 3_000)
  await page.getByRole('button', { name: 'Save' }).tap()
  const message = page.getByRole('status').getByText('Saved')
  await expect(message).toBeVisible()
  const { x, y } = (await message.boundingBox())!
  const touch = await touching(page)
  for (let dx = 50; dx <= 150; dx += 10) await touch({ x: x + dx, y: y + 20 })
  await touch()
  await expect(message).toBeHidden()
  await page.getByRole('button', { name: 'Edit' }).tap()
  await expect(page.getByRole('heading', { name: 'Form' })).toBeVisible()
})

test('what lies over the pages leaves each other room, and a question goes with its reason', async ({
  page,
  context,
}) => {
  await page.setViewportSize({ width: 360, height: 480 })
  await page.addStyleTag({ content: ':root { font-size: 150% }' })
  await page.getByRole('button', { name: 'Calls' }).tap()
  await page.getByRole('button', { name: 'Begin' }).dispatchEvent('click')
  const question = page.getByRole('alertdialog', { name: 'Mira calls' })
  await expect(question).toBeVisible()
  await context.setOffline(true)
  await expect(question).toHaveCount(0)
  await expect(page.getByText('Missed')).toBeVisible()

  for (const name of ['News', 'Tile', 'Look at it'])
    await page.getByRole('button', { name }).tap({ trial: true })
  const tile = page.getByRole('button', { name: 'Tile' })
  const { height } = (await tile.boundingBox())!
  await page.getByRole('button', { name: 'Look at it' }).tap()
  await expect(page.getByText('Looked')).toBeVisible()
  // The room of a message that has gone is free again.
  await expect.poll(async () => (await tile.boundingBox())!.height).toBeGreaterThan(height)
})

test('a message takes no press in the moment in which it comes', async ({ page }) => {
  await page.getByRole('button', { name: 'Calls' }).tap()
  await page.getByRole('button', { name: 'Begin' }).evaluate(async (begin: HTMLElement) => {
    const find = () =>
      [...document.querySelectorAll('button')].find(each => each.textContent === 'Look at it')
    begin.click()
    while (!find()) await new Promise(requestAnimationFrame)
    find()!.click()
  })
  await expect(page.getByRole('button', { name: 'Look at it' })).toBeVisible()
  await expect(page.getByText('Looked')).toHaveCount(0)
})

type Box = { y: number; height: number } | null
const bottomOf = (box: Box) => box!.y + box!.height

const keyboards: Record<string, (page: Page) => Promise<unknown>> = {
  'makes the page smaller': page => page.setViewportSize({ width: 390, height: 400 }),
  // As on an iPhone, whose page keeps clear of a bar that lies under the keyboard as well.
  'covers the page': async page => {
    await page.addStyleTag({ content: ':root { --inset-bottom: 100px }' })
    await page.evaluate(() => {
      Object.defineProperty(visualViewport, 'height', { value: 400 })
      visualViewport!.dispatchEvent(new Event('resize'))
    })
  },
}
for (const [what, open] of Object.entries(keyboards))
  test(`a field stays in sight when the keyboard ${what}`, async ({ page }) => {
    await page.getByRole('button', { name: 'Edit' }).tap()
    const field = page.getByRole('textbox', { name: 'Name' })
    await field.tap()
    await open(page)
    await expect.poll(async () => bottomOf(await field.boundingBox())).toBeLessThan(400)
    const help = page.getByText('As friends call you')
    await help.evaluate(({ parentElement }) => parentElement!.closest('div[style]')!.scrollTo(0, 9999))
    const end = bottomOf(await help.boundingBox())
    expect(end).toBeLessThan(400)
    expect(end).toBeGreaterThan(350)
  })

test('two fingers lift a picture out of its place, and it returns there', async ({ page }) => {
  const face = page.getByTestId('face')
  const near = page.getByTestId('near')
  const { x, y } = (await face.boundingBox())!
  const touch = await touching(page)
  const spread = (by: number) =>
    touch({ x: x + 60 - by, y: y + 60, id: 0 }, { x: x + 60 + by, y: y + 60, id: 1 })

  await touch({ x: x + 40, y: y + 60, id: 0 })
  await expect(near).toHaveCount(0)
  await touch()

  for (const by of [20, 25, 30, 40]) await spread(by)
  await expect.poll(() => near.boundingBox()).toEqual({ x: x - 60, y: y - 60, width: 240, height: 240 })
  for (const by of [60, 120]) await spread(by)
  await expect.poll(async () => (await near.boundingBox())?.width).toBe(360)
  await touch()
  await expect(near).toHaveCount(0)
  await expect(face).toBeVisible()
})

test('a finger that rests, a right click and the menu key open more, and tap nothing', async ({ page }) => {
  const message = page.getByRole('button', { name: 'Hello' })
  const more = page.getByRole('dialog', { name: 'Message' })
  const { x, y } = (await message.boundingBox())!
  const finger = { x: x + 20, y: y + 60 }
  const touch = await touching(page)
  await touch(finger)
  await expect(more).toBeVisible()
  await touch()
  await page.keyboard.press('Escape')
  await expect(more).toHaveCount(0)

  for (const ask of [() => message.click({ button: 'right' }), () => message.press('ContextMenu')]) {
    await ask()
    await expect(more).toBeVisible()
    await page.keyboard.press('Escape')
    await expect(more).toHaveCount(0)
  }

  await expect(message).toHaveText('Hello, 0 taps')
  await message.tap()
  await expect(message).toHaveText('Hello, 1 taps')
})

test('a busy phone hears late of a finger, and knows a tap from one that had rested', async ({ page }) => {
  const message = page.getByRole('button', { name: 'Hello' })
  const more = page.getByRole('dialog', { name: 'Message' })
  const { x, y } = (await message.boundingBox())!
  const devtools = await page.context().newCDPSession(page)
  const press = async (milliseconds: number) => {
    await message.evaluate(element => {
      const work = () => {
        for (const end = performance.now() + 800; performance.now() < end; );
      }
      element.addEventListener('pointerdown', work, { once: true })
    })
    const start = Date.now() / 1000
    const touchPoints = [{ x: x + 20, y: y + 60 }]
    await Promise.all([
      devtools.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints, timestamp: start }),
      devtools.send('Input.dispatchTouchEvent', {
        type: 'touchEnd',
        touchPoints: [],
        timestamp: start + milliseconds / 1000,
      }),
    ])
  }
  await press(60)
  await expect(message).toHaveText('Hello, 1 taps')
  await press(650)
  await expect(more).toBeVisible()
  await page.keyboard.press('Escape')
  await expect(message).toHaveText('Hello, 1 taps')
})

test('who taps again while the phone is busy presses nothing of what comes then', async ({ page }) => {
  // Else the next page would still be on its way.
  await page.emulateMedia({ reducedMotion: 'reduce' })
  const devtools = await page.context().newCDPSession(page)
  const { x, y } = (await page.getByRole('button', { name: 'Edit' }).boundingBox())!
  await page.evaluate(() => {
    const work = () => {
      for (const end = performance.now() + 800; performance.now() < end; );
    }
    document.addEventListener('click', work, { once: true })
  })
  await pressTogether(devtools, 1)
  const start = Date.now() / 1000
  // Where the way back will be.
  const touchPoints = [{ x: x + 28, y: y + 28 }]
  await Promise.all(
    [start, start + 0.6].flatMap(timestamp => [
      devtools.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints, timestamp }),
      devtools.send('Input.dispatchTouchEvent', {
        type: 'touchEnd',
        touchPoints: [],
        timestamp: timestamp + 0.05,
      }),
    ]),
  )
  const form = page.getByRole('heading', { name: 'Form' })
  await expect(form).toBeVisible()
  await page.getByRole('button', { name: 'Back' }).tap()
  await expect(form).toHaveCount(0)
})

test('the arrow keys lead through all emoji, and more than one can be picked', async ({ page }) => {
  await page.getByRole('button', { name: 'Emoji' }).tap()
  const picker = page.getByRole('dialog', { name: 'Emoji' })
  const first = picker.getByRole('button', { name: '😀', exact: true })
  await first.tap()
  // The next row is seven further on this screen.
  await page.keyboard.press('ArrowDown')
  await expect(picker.getByRole('button', { name: '😂', exact: true })).toBeFocused()
  await page.keyboard.press('Enter')
  await page.keyboard.press('End')
  await expect(picker.getByRole('button', { name: '💤', exact: true })).toBeFocused()
  await expect(first).toHaveCount(0)
  await page.keyboard.press('Enter')
  await picker.getByRole('button', { name: 'Done' }).tap()
  await expect(page.getByText('😀😂💤', { exact: true })).toBeVisible()
})

test('two quick taps on a slow line open one sheet', async ({ page }) => {
  await page.route('**/emoji_picker*.js', async request => {
    await new Promise(late => setTimeout(late, 500))
    await request.continue()
  })
  await page.getByRole('button', { name: 'Emoji' }).dblclick()
  await expect(page.getByRole('dialog')).toBeVisible()
  await page.keyboard.press('Escape')
  await expect(page.getByRole('dialog')).toHaveCount(0)
})

test('words are read before the emoji beside them have come', async ({ page }) => {
  const asked = new Promise<void>(resolve => {
    // It comes when the journey is over.
    void page.route('**/emoji-*.woff2', () => resolve())
  })
  const words = page.getByRole('heading', { name: 'See you' })
  await page.evaluate(() => document.body.insertAdjacentHTML('afterbegin', '<h1>See you 🦖</h1>'))
  await asked
  // Screenshots of Playwright wait for fonts.
  const devtools = await page.context().newCDPSession(page)
  const { x, y, height } = (await words.boundingBox())!
  const clip = { x, y, width: 50, height, scale: 1 }
  const look = async () => (await devtools.send('Page.captureScreenshot', { clip })).data
  const seen = await look()
  await words.evaluate(element => {
    element.style.visibility = 'hidden'
  })
  expect(await look()).not.toBe(seen)
})
