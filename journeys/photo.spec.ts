import type { Locator, Page } from '@playwright/test'
import { coloursAt, type Place } from './colours_at'
import { takeSidewaysPhoto } from './sideways_photo'
import { type Controls, expect, signIn, test } from './tavo'

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })

const sidewaysPhoto = async (page: Page): Promise<Photo> => ({
  name: 'IMG_0001.jpg',
  mimeType: 'image/jpeg',
  buffer: Buffer.from(await page.evaluate(takeSidewaysPhoto)),
})

interface Photo {
  name: string
  mimeType: string
  buffer: Buffer
}

const places: readonly Place[] = [
  [0.5, 0.5],
  [0.5, 0.1],
  [0.5, 0.9],
  [0.1, 0.5],
  [0.9, 0.5],
]

const coloursOf = (picture: Locator) => coloursAt(picture, places)

/** Waits until nothing moves on the screen. What is covered counts as still. */
const standsStill = (page: Page) =>
  page.waitForFunction(() => {
    const moves = document.getAnimations().filter(({ timeline }) => timeline instanceof DocumentTimeline)
    return moves.every(({ effect }) => (effect as KeyframeEffect).target?.closest('[inert]'))
  })

async function pick(page: Page, name: string, photo: Photo) {
  await standsStill(page)
  const chooser = page.waitForEvent('filechooser')
  await button(page, name).tap()
  await (await chooser).setFiles(photo)
  await standsStill(page)
}

/** Moves fingers over a picture, each from one place of it to another, and lifts them. */
async function move(picture: Locator, ...fingers: [from: Place, to: Place][]) {
  const { x, y, width } = (await picture.boundingBox())!
  const devtools = await picture.page().context().newCDPSession(picture.page())
  for (const part of [0, 0.25, 0.5, 0.75, 1]) {
    const touchPoints = fingers.map(([from, to], id) => ({
      x: x + width * (from[0] + part * (to[0] - from[0])),
      y: y + width * (from[1] + part * (to[1] - from[1])),
      id,
    }))
    await devtools.send('Input.dispatchTouchEvent', { type: part ? 'touchMove' : 'touchStart', touchPoints })
  }
  await devtools.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] })
}

test('a new member frames a photo that was taken sideways, and others see just that', async ({
  page,
  controls,
  browser,
  baseURL,
}) => {
  test.slow() // Two people sign in.
  await signUp(page, controls)
  await pick(page, 'Choose from gallery', await sidewaysPhoto(page))
  const photo = page.getByRole('img', { name: 'Your photo' })
  const [, top, bottom, left, right] = await coloursOf(photo)
  expect(bottom!.green - top!.green).toBeGreaterThan(100)
  expect(right!.red - left!.red).toBeGreaterThan(100)

  await move(
    photo,
    [
      [0.4, 0.4],
      [0.2, 0.2],
    ],
    [
      [0.6, 0.6],
      [0.8, 0.8],
    ],
  )
  await move(photo, [
    [0.5, 0.5],
    [0.7, 0.3],
  ])
  await standsStill(page)
  const near = await coloursOf(photo)
  expect(near[4]!.red - near[3]!.red).toBeLessThan(100)
  await photo.press('ArrowRight')
  await standsStill(page)
  const framed = await coloursOf(photo)
  expect(framed[0]!.red).toBeGreaterThan(near[0]!.red)
  await button(page, 'Done').tap()
  await button(page, 'Continue').tap()

  const other = await browser.newPage({ baseURL: baseURL! })
  await signIn(other, controls)
  await other.goto('/users/anna/photo')
  const seen = other.getByRole('img', { name: 'Anna Bright' }).locator('img')
  const close = framed.map(({ red, green }) => ({
    red: expect.closeTo(red, -1),
    green: expect.closeTo(green, -1),
  }))
  await expect(async () => expect(await coloursOf(seen)).toMatchObject(close)).toPass()
})

test('a photo that is refused leaves the old one, and the next one takes its place', async ({
  page,
  controls,
}) => {
  await signIn(page, controls)
  await page.getByRole('button', { name: 'Profile', exact: true }).tap()
  const avatar = button(page, 'Zoom photo').locator('img')
  const message = page.getByRole('status').getByRole('paragraph')
  const change = async (photo: Photo) => {
    await button(page, 'Change photo').tap()
    await pick(page, 'Choose from gallery', photo)
  }
  const old = await avatar.getAttribute('src')

  const photo = await sidewaysPhoto(page)
  await controls.misbehave({ path: '/v1/media/uploads', status: 413, times: 1 })
  await change(photo)
  await button(page, 'Done').tap()
  await expect(message).toHaveCount(1)
  await expect(avatar).toHaveAttribute('src', old!)

  await change(photo)
  await button(page, 'Done').tap()
  await expect(avatar).not.toHaveAttribute('src', old!)
  const sides = () => avatar.evaluate((image: HTMLImageElement) => [image.naturalWidth, image.naturalHeight])
  await expect.poll(sides).toEqual([512, 512])
  const shown = await avatar.getAttribute('src')
  await button(page, 'Home').tap()
  await expect(page.getByRole('region', { name: 'Stories' }).locator('img').first()).toHaveAttribute(
    'src',
    shown!,
  )
  await button(page, 'Profile').tap()
  await button(page, 'Change photo').tap()
  await button(page, 'Remove photo').tap()
  await expect(avatar).toHaveCount(0)

  await change({ name: 'IMG_0002.HEIC', mimeType: 'image/heic', buffer: Buffer.from('no picture') })
  await expect(message).toHaveText("Couldn't process the photo")
})

test('a photo that is looked at from near goes with no swipe', async ({ page, controls }) => {
  await signIn(page, controls)
  await page.getByRole('button', { name: 'Profile', exact: true }).tap()
  await button(page, 'Zoom photo').tap()
  const photo = page.getByRole('img', { name: 'Мира Левина' })
  await expect(photo.locator('img')).toHaveAttribute('data-shown')
  await photo.dblclick()
  await move(photo, [
    [0.2, 0.9],
    [0.9, 0.9],
  ])
  await standsStill(page)
  await expect(photo).toBeVisible()
  await photo.dblclick()
  await move(photo, [
    [0.2, 0.9],
    [0.9, 0.9],
  ])
  await expect(photo).toHaveCount(0)
})

test('pictures that found no network appear once it is back', async ({ page, controls }) => {
  await signIn(page, controls)
  for (const path of ['/media/*', '/v1/media/*']) await controls.misbehave({ path, drop: 'before' })
  await page.getByRole('button', { name: 'Home', exact: true }).tap()
  const post = page
    .getByRole('article')
    .filter({ has: page.getByAltText('Photo by') })
    .first()
  const retry = post.getByRole('button', { name: 'Load the picture again' })
  await retry.first().tap()
  await expect(retry.first()).toBeVisible()
  await controls.behave()
  await controls.ask('POST', 'sockets', { cut: true })
  await expect(post.getByAltText('Photo by').first()).toHaveAttribute('data-shown')
  await expect(retry).toHaveCount(0)
})

async function signUp(page: Page, controls: Controls) {
  await page.goto('/i/TAVO-GOLD')
  await button(page, 'Accept invitation').tap()
  await page.getByLabel('Email', { exact: true }).fill('anna@tavo.test')
  await button(page, 'Get the code').tap()
  const code = page.getByLabel('Code from the email')
  await code.waitFor()
  await code.fill((await controls.ask('GET', 'mail?to=anna@tavo.test')).code)
  await page.getByLabel('Name', { exact: true }).fill('Anna Bright')
  await page.getByLabel('Username').fill('anna')
  await page.getByLabel('Date of birth').pressSequentially('12251990')
  await button(page, 'Female').tap()
  await button(page, 'Create an account').tap()
}
