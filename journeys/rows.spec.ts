// What the rows of all lists promise about the line under the eye (pages/rows.tsx), in Chromium and on iPhones.
import { expect } from '@playwright/test'
import type { EnginePage } from './engines/engine_page'
import { startWebkit } from './engines/webkit'
import { test as base } from './journey'
import { pageAddress } from './pages/builds'

type Run = <A, R>(act: (argument: A) => R, argument: A) => Promise<Awaited<R>>

const test = base.extend<{ chromium: Run; webkit: Run }>({
  chromium: async ({ page }, use) => {
    await page.goto(await pageAddress('rows'))
    await use((act, argument) => page.evaluate(act as never, argument) as never)
  },
  // biome-ignore lint/correctness/noEmptyPattern: Playwright reads the names of needed fixtures from it.
  webkit: async ({}, use) => {
    const page: EnginePage = await startWebkit()
    await page.resize({ width: 390, height: 844 })
    await page.open(await pageAddress('rows'))
    await use((act, argument) => page.run(act, argument))
    await page.stop()
  },
})

interface Watch {
  list: Parameters<typeof window.rows.open>[0]
  /** How far the member goes up before anything happens, and then in each frame, in pixels. */
  up?: number
  ride?: number
  change: Parameters<typeof window.rows.change>[0]
  /** The row keeps its distance from the lower edge of the list, not from the top of the screen. */
  isHeldBelow?: boolean
}

/** Runs in the page: by how much the row under the eye strays from its way, and whether the end is still in view. */
async function watch({ list, up = 0, ride = 0, change, isHeldBelow }: Watch) {
  const frame = () => new Promise(requestAnimationFrame)
  const box = () => document.querySelector<HTMLElement>('.list')!
  const lastRow = () => [...document.querySelectorAll('button')].at(-1)!
  const still = async () => {
    let last = ''
    for (let frames = 0; frames < 15; frames++) {
      await frame()
      const now = `${box().scrollTop} ${box().textContent}`
      if (now !== last) frames = 0
      last = now
    }
  }
  while (!window.rows) await frame()
  window.rows.open(list)
  await still()
  if (up) box().scrollTop -= up
  await still()
  const eye = document.elementFromPoint(200, 250)!
  const row = eye.textContent
  const placeOfEye = () =>
    eye.getBoundingClientRect().top - (isHeldBelow ? box().getBoundingClientRect().bottom : 0)
  let strayed = 0
  let expected = placeOfEye()
  const look = async () => {
    await frame()
    strayed = Math.max(strayed, Math.abs(placeOfEye() - expected))
  }
  for (let i = 0; i < 30; i++) {
    if (i === 10) window.rows.change(change)
    // The browser stops holding the place when `scrollTop` is set, even to the same value.
    if (ride) box().scrollTop -= ride
    expected += ride
    await look()
  }
  for (let i = 0; i < 30; i++) await look()
  await still()
  await look()
  const end = lastRow().getBoundingClientRect().bottom - box().getBoundingClientRect().bottom
  return {
    row,
    strayed: Math.round(strayed),
    isAtEnd: Math.abs(end) <= 1,
    rows: document.querySelectorAll('button').length,
  }
}

const feed = { start: 'top', from: 0, to: 400 } as const
const neighbours = { start: { key: '0' }, from: 0, to: 20 } as const
const chat = { start: 'end', from: 0, to: 200 } as const
const above = { from: -20 }

const moves: Record<string, Watch> = {
  'new rows above a list that lies still': { list: feed, up: -6000, change: above },
  'new rows above while it swings up': { list: feed, up: -6000, ride: 15, change: above },
  'neighbours above, at the very start': { list: neighbours, change: above },
  'neighbours above, at the very start, while it swings down': { list: neighbours, ride: -15, change: above },
  'neighbours above a row that is alone': { list: { ...neighbours, to: 1 }, change: above },
  'older messages above': { list: chat, up: 2000, ride: 15, change: above },
  'news below somebody who reads older ones': { list: chat, up: 2000, change: { to: 210 } },
  'the keyboard of somebody who answers an older one': {
    list: chat,
    up: 2000,
    change: { height: 400 },
    isHeldBelow: true,
  },
}

const ends: Record<string, Watch> = {
  'a new message': { list: chat, change: { to: 201 } },
  'older messages': { list: chat, change: above },
  'the keyboard': { list: chat, change: { height: 400 } },
}

async function tryRows(run: Run) {
  test.slow()
  for (const [title, each] of Object.entries(moves))
    await test.step(title, async () =>
      expect.soft((await run(watch, each)).strayed, title).toBeLessThanOrEqual(1),
    )
  for (const [title, each] of Object.entries(ends))
    await test.step(title, async () => expect.soft((await run(watch, each)).isAtEnd, title).toBe(true))
  const grid = await run(watch, { list: { ...feed, columns: 3 }, up: -6000, change: above })
  expect.soft(grid.rows % 3).toBe(0)
  expect.soft(grid.rows).toBeLessThan(120)
}

test('nothing moves under the eye, and the end stays in view', ({ chromium }) => tryRows(chromium))

test('on iPhones neither', ({ webkit }) => tryRows(webkit))
