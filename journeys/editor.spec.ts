import { readFileSync } from 'node:fs'
import type { Locator, Page } from '@playwright/test'
import { coloursAt, type Place } from './colours_at'
import { middleOf, tapTwice } from './fingers'
import { takeSidewaysPhoto } from './sideways_photo'
import { type Controls, expect, signIn, standsStill, test } from './tavo'

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })
const picture = (page: Page) => page.getByRole('img', { name: 'Photo or video' })
const inComposer = (page: Page) => page.getByRole('img', { name: 'Photo', exact: true })

interface FilePayload {
  name: string
  mimeType: string
  buffer: Buffer
}

/** The newest post of this member. */
async function postOf(controls: Controls, username: string) {
  const { id } = await controls.as(username, 'GET', `profiles/${username}`)
  return (await controls.as(username, 'GET', `users/${id}/posts`)).items[0]
}

/** A photo whose colours tell each place, in the editor; `others`: what is picked with it. */
async function openEditor(page: Page, controls: Controls, others: readonly FilePayload[] = []) {
  await signIn(page, controls, 'hana.novak')
  await page.goto('/posts/new')
  await button(page, 'Add photos or videos').tap()
  const chooser = page.waitForEvent('filechooser')
  await button(page, 'Gallery').tap()
  const buffer = Buffer.from(await page.evaluate(takeSidewaysPhoto))
  await (await chooser).setFiles([{ name: 'IMG_0001.jpg', mimeType: 'image/jpeg', buffer }, ...others])
  await picture(page).waitFor()
}

/** Draws with one finger. With few parts it is a quick one, which the browser reports in few places. */
const draw = async (on: Locator, from: Place, to: Place, parts = [0, 0.25, 0.5, 0.75, 1]) => {
  await standsStill(on)
  const { x, y, width, height } = (await on.boundingBox())!
  const devtools = await on.page().context().newCDPSession(on.page())
  for (const part of parts) {
    const touchPoints = [
      {
        x: x + width * (from[0] + part * (to[0] - from[0])),
        y: y + height * (from[1] + part * (to[1] - from[1])),
      },
    ]
    await devtools.send('Input.dispatchTouchEvent', { type: part ? 'touchMove' : 'touchStart', touchPoints })
  }
  await devtools.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] })
}

test('a photo that was framed, turned, tuned and written on is the same for a second member', async ({
  page,
  controls,
}) => {
  await openEditor(page, controls)
  await button(page, 'Crop/ Rotate').tap()
  await button(page, '1:1').tap()
  await button(page, 'Rotate').tap()
  await button(page, 'Done').tap()
  await button(page, 'Tune').tap()
  await page.getByRole('slider', { name: 'Brightness' }).fill('50')
  await button(page, 'Done').tap()
  await button(page, 'Text').tap()
  await page.getByLabel('Enter text').fill('Привет')
  await button(page, 'Done').tap()

  const corners: readonly Place[] = [
    [0.1, 0.1],
    [0.9, 0.1],
    [0.1, 0.9],
    [0.9, 0.9],
  ]
  await standsStill(picture(page))
  const [start, right, bottom] = await coloursAt(picture(page), corners)
  // Turned to the left: what grew to the right now grows upwards, and what grew downwards to the right.
  expect(start!.red - bottom!.red).toBeGreaterThan(150)
  expect(right!.green - start!.green).toBeGreaterThan(100)
  expect(start!.blue, 'black became brighter').toBeCloseTo(28, -1)
  // The last place is beside the words, on the ground behind them.
  const places: readonly Place[] = [...corners, [0.5, 0.455]]
  const framed = await coloursAt(picture(page).locator('..'), places)
  expect(framed.at(-1)).toEqual({ red: 255, green: 255, blue: 255 })

  await button(page, 'Done').dblclick()
  await inComposer(page).waitFor()
  await page.getByLabel('Write a caption…').fill('Sideways')
  await button(page, 'Share').tap()
  await expect(page.getByText('Your post has been shared')).toBeVisible()

  const post = await postOf(controls, 'hana.novak')
  await controls.as('mira', 'PUT', `follows/${post.author.id}`)
  await signIn(page, controls)
  await page.goto(`/posts/${post.id}`)
  await expect(page.getByText('Sideways')).toBeVisible()
  const close = framed.map(colours =>
    Object.fromEntries(Object.entries(colours).map(([name, part]) => [name, expect.closeTo(part, -1)])),
  )
  const seen = page.getByRole('img', { name: /^Photo by/ }).last()
  await expect(async () => expect(await coloursAt(seen, places)).toEqual(close)).toPass()
})

test('a photo is edited again while its first version still uploads, and only the second one is shared', async ({
  page,
  controls,
}) => {
  await controls.misbehave({ method: 'PUT', path: '/media/*', delayMs: 600_000 })
  await openEditor(page, controls)
  await button(page, 'Done').tap()
  const shapeOf = () =>
    inComposer(page).evaluate(
      ({ naturalWidth, naturalHeight }: HTMLImageElement) => naturalWidth / naturalHeight,
    )
  await inComposer(page).waitFor()
  const whole = await shapeOf()

  await button(page, 'Edit').tap()
  await button(page, 'Crop/ Rotate').tap()
  await button(page, '1:1').tap()
  await button(page, 'Done').tap()
  await page.goBack()
  await button(page, 'Discard').tap()
  await expect(button(page, 'Edit')).toBeVisible()
  expect(await shapeOf(), 'who changes their mind finds all as it was').toBe(whole)

  await button(page, 'Edit').tap()
  await button(page, 'Crop/ Rotate').tap()
  await button(page, '16:9').tap()
  await button(page, 'Done').tap()
  await button(page, 'Done').tap()
  await expect.poll(shapeOf).toBeCloseTo(16 / 9, 2)
  await controls.behave()
  await button(page, 'Share').tap()
  await expect(page.getByText('Your post has been shared')).toBeVisible()
  const post = await postOf(controls, 'hana.novak')
  expect(post.media).toEqual([expect.objectContaining({ width: 1234, height: 694 })])
})

test('through a hole that was rubbed into a drawing, the text below can be read, and keys move and remove them', async ({
  page,
  controls,
}) => {
  await openEditor(page, controls)
  await button(page, 'Text').tap()
  await page.getByLabel('Enter text').fill('Below')
  await button(page, 'Done').tap()
  await button(page, 'Paint').tap()
  await button(page, 'Rectangle').tap()
  await button(page, 'Red').tap()
  await page.getByRole('switch', { name: 'Fill' }).check()
  const sheet = picture(page).locator('..')
  await draw(sheet, [0.2, 0.3], [0.8, 0.7])
  await button(page, 'Eraser').tap()
  await draw(sheet, [0.1, 0.455], [0.6, 0.455])
  const [text, photo, beside, below] = await coloursAt(sheet, [
    [0.4, 0.455],
    [0.25, 0.455],
    [0.7, 0.455],
    [0.4, 0.6],
  ])
  const red = { red: 229, green: 36, blue: 59 }
  expect([text, beside, below]).toEqual([{ red: 255, green: 255, blue: 255 }, red, red])
  expect(photo!.red).toBeCloseTo(64, -1)
  expect(photo!.blue).toBeLessThan(10)

  // The same without a finger, by the keyboard.
  await button(page, 'Done').tap()
  await button(page, 'Rectangle').press('Delete')
  await expect(button(page, 'Rectangle')).toHaveCount(0)
  for (let i = 0; i < 20; i++) await button(page, 'Below').press('ArrowDown')
  const whereDrawn = async () => (await coloursAt(sheet, [[0.4, 0.65]]))[0]
  await expect.poll(whereDrawn).toEqual(text)
})

test('hasty fingers get the photo that they see, and nothing that they did not ask for', async ({
  page,
  controls,
}) => {
  await openEditor(page, controls)
  const devtools = await page.context().newCDPSession(page)
  const hurry = async (name: string, then: Locator) => {
    await standsStill(button(page, name))
    await tapTwice(devtools, await middleOf(button(page, name)), () => then.waitFor())
  }
  const tools = button(page, 'Crop/ Rotate')
  for (const words of ['First', 'Second']) {
    await hurry('Text', page.getByLabel('Enter text'))
    await page.getByLabel('Enter text').pressSequentially(words)
    await hurry('Done', tools)
  }
  for (const words of ['First', 'Second']) await expect(button(page, words)).toBeVisible()

  await hurry('Crop/ Rotate', button(page, '1:1'))
  await expect(button(page, 'Undo'), 'nothing was turned').toBeDisabled()
  await button(page, '1:1').tap()
  await button(page, 'Undo').tap()
  const sheet = picture(page).locator('..')
  await draw(sheet, [0.5, 0.4], [0.5, 0.6])
  await hurry('Done', tools)

  await hurry('Paint', button(page, 'Eraser'))
  await button(page, 'Red').tap()
  await draw(sheet, [0.3, 0.1], [0.3, 0.3])
  await button(page, 'Eraser').tap()
  await draw(sheet, [0.05, 0.2], [0.95, 0.2], [0, 1])
  await hurry('Done', tools)
  const places: readonly Place[] = [
    [0.3, 0.13],
    [0.3, 0.2],
    [0.5, 0.45],
    [0.5, 0.6],
  ]
  const shown = await coloursAt(sheet, places)
  expect(shown[0]).toEqual({ red: 229, green: 36, blue: 59 })
  expect(shown[1]!.blue).toBeLessThan(10)

  await button(page, 'Done').tap()
  await inComposer(page).waitFor()
  // The composer shows all of it, with room beside it.
  await inComposer(page).evaluate((image: HTMLImageElement) => {
    image.style.cssText = `width: 300px; height: ${(300 * image.naturalHeight) / image.naturalWidth}px`
  })
  const made = await coloursAt(inComposer(page), places)
  for (const [i, { red, green, blue }] of shown.entries())
    expect(made[i], `place ${i}`).toEqual({
      red: expect.closeTo(red, -1),
      green: expect.closeTo(green, -1),
      blue: expect.closeTo(blue, -1),
    })
})

test('a text that is thrown out of the photo stays at its edge, and grows there between fingers that are elsewhere', async ({
  page,
  controls,
}) => {
  await openEditor(page, controls)
  await button(page, 'Text').tap()
  await page.getByLabel('Enter text').fill('Here')
  await button(page, 'Done').tap()
  const sheet = picture(page).locator('..')
  await draw(sheet, [0.5, 0.5], [0.5, -0.3])
  await expect(button(page, 'Remove')).toBeAttached()
  const text = button(page, 'Here')
  const before = (await text.boundingBox())!
  const { x, y, width, height } = (await sheet.boundingBox())!
  expect((await middleOf(text))[1]).toBeCloseTo(y, 0)

  const devtools = await page.context().newCDPSession(page)
  for (const apart of [40, 60, 80])
    await devtools.send('Input.dispatchTouchEvent', {
      type: apart === 40 ? 'touchStart' : 'touchMove',
      touchPoints: [-1, 1].map((side, id) => ({ x: x + width / 2 + side * apart, y: y + 0.8 * height, id })),
    })
  await devtools.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] })
  await expect.poll(async () => (await text.boundingBox())!.width).toBeCloseTo(2 * before.width, -1)
  expect((await middleOf(text))[1]).toBeCloseTo(y, 0)
})

test('where one of three pictures was taken out, the pencil opens the one that is seen there now', async ({
  page,
  controls,
}) => {
  const [cover, film] = ['campfire.webp', 'campfire.mp4'].map(name => ({
    name,
    mimeType: name.endsWith('mp4') ? 'video/mp4' : 'image/webp',
    buffer: readFileSync(`service/content/clips/${name}`),
  }))
  await openEditor(page, controls, [cover!, film!])
  const done = page.locator('img[alt=Photo], img[alt=Video]')
  for (let count = 1; count <= 3; count++) {
    await button(page, 'Done').tap()
    // The editor of the next photo covers the button of the one before.
    await expect(done).toHaveCount(count)
  }
  await page.getByRole('group', { name: 'Photos and videos' }).press('ArrowRight')
  await expect(page.getByText('2/3')).toBeVisible()
  await button(page, 'Remove').nth(1).tap()
  await expect(page.getByText('2/2')).toBeVisible()
  await button(page, 'Edit').tap()
  await expect(button(page, 'Trim video')).toBeVisible()
})
