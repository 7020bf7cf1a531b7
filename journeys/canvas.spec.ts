// The words that hosts and guests put over the picture of a stream.
import type { Page } from '@playwright/test'
import { filming } from './fake_camera'
import { draw, middleOf } from './fingers'
import { begunStream, goLive, watch } from './streams'
import { type Controls, expect, signIn, standsStill } from './tavo'
import { test } from './two_phones'

test.use(filming)

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })

/** Where words lie on the picture, in thousandths of its width. */
const placeOf = async (page: Page, words: string) => {
  const box = page.locator('[dir="auto"]', { hasText: words })
  await standsStill(box)
  return box.evaluate(element => {
    const plane = (element as HTMLElement).offsetParent!.getBoundingClientRect()
    const { left, top, width, height } = element.getBoundingClientRect()
    return [left - plane.left, top - plane.top, width, height].map(each => (1000 * each) / plane.width)
  })
}

async function expectSamePlace(place: readonly number[], page: Page, words: string) {
  await expect(async () => {
    for (const [i, each] of (await placeOf(page, words)).entries())
      expect(Math.abs(each - place[i]!)).toBeLessThan(2)
  }).toPass()
}

/** Puts words on the first stream of the list, in the name of its host. */
async function write(controls: Controls, words: object) {
  const [stream] = await controls.as('mira', 'GET', 'live')
  const content = {
    kind: 'TEXT',
    color: '#FFFFFF',
    background: true,
    fontSize: 0.065,
    x: 0.5,
    y: 0.5,
    ...words,
  }
  const path = `live/${stream.id}/canvas/${crypto.randomUUID()}`
  await controls.as(stream.host.username, 'PUT', path, { expectedRevision: 0, content })
  return stream.id as string
}

test('words lie at the same place of the picture on every phone, and can be read', async ({
  page,
  controls,
}) => {
  const long = 'Достопримечательности Санкт-Петербурга, ответы на вопросы зрителей и сюрприз в самом конце!'
  await write(controls, { text: long, width: 0.65, rotation: 0.2, y: 0.9 })
  const id = await write(controls, { text: 'At the edge', width: 0.4, rotation: -0.5, x: 1 })
  await signIn(page, controls)
  await page.goto(`/live/${id}`)
  const places = [await placeOf(page, long), await placeOf(page, 'At the edge')] as const
  for (const [width, height, letters] of [
    [320, 640, '100%'],
    [430, 932, '100%'],
    [360, 740, '200%'],
    [820, 1180, '100%'],
    [740, 360, '100%'],
  ] as const) {
    await page.setViewportSize({ width, height })
    await page.evaluate(size => {
      document.documentElement.style.fontSize = size
    }, letters)
    await expectSamePlace(places[0], page, long)
    await expectSamePlace(places[1], page, 'At the edge')
    const size = await page.getByText(long).evaluate(each => {
      const { fontSize, transform } = getComputedStyle(each)
      const { a, b } = new DOMMatrix(transform)
      return Number.parseFloat(fontSize) * Math.hypot(a, b)
    })
    expect(size).toBeGreaterThan(12)
  }
})

test('a guest writes on the picture while the host moves something else, and all see the same', async ({
  page,
  toms,
  annas,
  controls,
}) => {
  await signIn(page, controls)
  await goLive(page)
  for (const each of [toms, annas]) await watch(each)
  await button(toms, 'Ask to join').tap()
  await toms.getByRole('button', { name: 'Voice only' }).tap()
  await button(page, 'Guests: 1').tap()
  await button(page, 'Take on air').tap()
  await expect(button(page, 'Take off air')).toBeVisible()
  await page.goBack()

  const openEditor = async (on: Page) => {
    await button(on, 'More').tap()
    await button(on, 'Layers').tap()
  }
  const canvas = `live/${(await begunStream(controls)).id}/canvas`
  await openEditor(page)
  // The service saves the words, but its answer is lost, and the phone cannot ask at once.
  await controls.misbehave({ path: `/v1/${canvas}/*`, method: 'PUT', drop: 'after', times: 1 })
  await controls.misbehave({ path: `/v1/${canvas}`, method: 'GET', status: 500, times: 1 })
  await button(page, 'Add text').tap()
  await page.getByRole('textbox').fill('Requests, please')
  await button(page, 'Save').tap()
  await expect(button(page, 'Save')).toBeHidden()
  const before = await placeOf(annas, 'Requests, please')
  const devtools = await page.context().newCDPSession(page)
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', ...touchPoints: { x: number; y: number }[]) =>
    devtools.send('Input.dispatchTouchEvent', { type, touchPoints })
  const [x, y] = await middleOf(button(page, 'Requests, please'))
  await touch('touchStart', { x, y })
  await touch('touchMove', { x, y: y + 60 })
  await openEditor(toms)
  // Words that could not be saved stand in the form again.
  await controls.misbehave({ path: `/v1/${canvas}/*`, method: 'PUT', status: 500, times: 1 })
  await button(toms, 'Add text').tap()
  await toms.getByRole('textbox').fill('Hello from Tom')
  await button(toms, 'Save').tap()
  await expect(toms.getByText("The server isn't responding")).toBeVisible()
  await toms.goBack()
  await button(toms, 'Add text').tap()
  await expect(toms.getByRole('textbox')).toHaveValue('Hello from Tom')
  await button(toms, 'Save').tap()
  await touch('touchMove', { x: x + 20, y: y + 150 })
  await touch('touchEnd')

  // Two fingers turn the words and make them larger.
  const first = await placeOf(annas, 'Hello from Tom')
  const [left, top] = await middleOf(button(toms, 'Hello from Tom'))
  await draw(
    await toms.context().newCDPSession(toms),
    { from: [left - 30, top], to: [left - 60, top - 30] },
    { from: [left + 30, top], to: [left + 60, top + 30] },
  )
  await expect.poll(async () => (await placeOf(annas, 'Hello from Tom'))[3]! / first[3]!).toBeGreaterThan(1.5)
  expect((await placeOf(annas, 'Requests, please'))[1]! - before[1]!).toBeGreaterThan(200)
  for (const words of ['Requests, please', 'Hello from Tom']) {
    const place = await placeOf(annas, words)
    await expectSamePlace(place, page, words)
    await expectSamePlace(place, toms, words)
  }

  const { 1: low } = await placeOf(annas, 'Requests, please')
  await button(page, 'Requests, please').focus()
  for (let step = 0; step < 9; step++) await page.keyboard.down('ArrowUp')
  await page.keyboard.up('ArrowUp')
  await expect.poll(async () => (await placeOf(annas, 'Requests, please'))[1]).toBeLessThan(low! - 50)

  // The host removes words while a guest still writes them anew: what is written is not lost.
  await button(toms, 'Hello from Tom').tap()
  await button(toms, 'Edit text').tap()
  await toms.getByRole('textbox').fill('Good evening from Tom')
  await button(page, 'Hello from Tom').tap()
  await button(page, 'Delete').tap()
  await expect(toms.getByText('This layer was removed. You can copy your draft.')).toBeVisible()
  await expect(toms.getByRole('textbox')).toHaveValue('Good evening from Tom')
  await expect(annas.getByText('Hello from Tom')).toBeHidden()

  // Another phone of the host moves words that she is just writing anew: neither change is lost.
  await button(page, 'Requests, please').tap()
  await button(page, 'Edit text').tap()
  await page.getByRole('textbox').fill('No more requests')
  const [{ id, revision, content }] = (await controls.as('mira', 'GET', canvas)).elements
  const moved = { expectedRevision: revision, content: { ...content, x: 0, y: 0 } }
  await controls.as('mira', 'PUT', `${canvas}/${id}`, moved)
  await expect(page.getByText('This layer changed on another device.')).toBeVisible()
  await button(page, 'Apply my changes').tap()
  await expect.poll(async () => (await placeOf(annas, 'No more requests'))[1]).toBeLessThan(1)

  // Another phone of the host removes words while a finger holds them.
  await button(page, 'Move to center').tap()
  await expect(button(page, 'Move to center')).toBeHidden()
  const [across, down] = await middleOf(button(page, 'No more requests'))
  await touch('touchStart', { x: across, y: down })
  await touch('touchMove', { x: across, y: down + 60 })
  await controls.as('mira', 'DELETE', `${canvas}/${id}`, { expectedRevision: revision + 3 })
  await expect(button(page, 'No more requests')).toBeHidden()
  await touch('touchMove', { x: across, y: down + 90 })
  await touch('touchEnd')

  // When the stream ends, whatever lies over it closes.
  await button(page, 'Done').tap()
  await button(page, 'End').tap()
  await button(page, 'End').last().tap()
  await expect(toms.getByRole('dialog')).toHaveCount(0)
  await expect(toms.getByText('Good evening from Tom')).toBeHidden()
})
