// What every list of the app promises, tried on one of its own (pages/lists.tsx).
import { type CDPSession, expect, type Page } from '@playwright/test'
import { test as base } from './journey'
import { pageAddress } from './pages/builds'
import { seenUntil } from './tavo'

const test = base.extend<{ list: List }>({
  list: async ({ page }, use) => {
    const errors: Error[] = []
    page.on('pageerror', error => errors.push(error))
    await page.goto(await pageAddress('lists'))
    await expect(page.getByRole('button', { name: 'Row 0' })).toBeVisible()
    await use(new List(page, await page.context().newCDPSession(page)))
    expect(errors).toEqual([])
  },
})

class List {
  constructor(
    readonly page: Page,
    readonly devtools: CDPSession,
  ) {}

  get requests() {
    return this.page.evaluate(() => window.lists.service.requests)
  }

  /** Drags with one finger, down by so many pixels, or up. */
  async drag(distance: number) {
    const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', touchPoints: { x: number; y: number }[]) =>
      this.devtools.send('Input.dispatchTouchEvent', { type, touchPoints })
    const y = distance > 0 ? 450 : 700
    await touch('touchStart', [{ x: 200, y }])
    for (let part = 0; part <= 1; part += 0.1) await touch('touchMove', [{ x: 200, y: y + distance * part }])
    await touch('touchEnd', [])
  }

  /** Goes down by as much as it takes to see the row. */
  async scrollTo(row: number) {
    await this.page.evaluate(async name => {
      const list = document.querySelector('ul')!
      while (![...list.querySelectorAll('button')].some(each => each.textContent === name)) {
        list.parentElement!.scrollTop += 600
        await new Promise(requestAnimationFrame)
      }
    }, `Row ${row}`)
    await this.row(row).scrollIntoViewIfNeeded()
  }

  row = (n: number) => this.page.getByRole('button', { name: `Row ${n}`, exact: true })
  placeOf = async (n: number) => (await this.row(n).boundingBox())?.y
}

test('a long way down, only rows near by are in the page, and the way back is the same', async ({
  list,
  page,
}) => {
  await list.scrollTo(190)
  expect(await page.getByRole('listitem').count()).toBeLessThan(60)
  expect(new Set(await list.requests).size).toBe((await list.requests).length)
  await page.evaluate(() => window.lists.view.current!.scrollToTop())
  await expect(page.getByRole('heading', { name: 'Rows' })).toBeInViewport()
  await expect(list.row(0)).toBeInViewport()
})

test('a list fills what can be seen with its first frame', async ({ list, page }) => {
  await expect(list.row(0)).toBeVisible()
  const seen = seenUntil(page, 'filled', () => {
    const rows = document.querySelectorAll('ul')[1]
    if (!rows) return 'nothing'
    const last = Array.from(rows.querySelectorAll('button')).at(-1)!
    const box = rows.parentElement!
    return last.getBoundingClientRect().bottom < box.getBoundingClientRect().bottom ? 'a part' : 'filled'
  })
  await page.evaluate(() => void window.lists.nav.push('/sheet'))
  expect(await seen).toEqual(['nothing', 'filled'])
})

test('news above, and a visit to another page, leave the member where they were', async ({ list, page }) => {
  await list.scrollTo(100)
  const place = await list.placeOf(100)
  await page.evaluate(async () => {
    const { service, list } = window.lists
    service.rows = [1001, 1002, 1003, ...service.rows]
    list.upkeep.mayHaveChanged()
  })
  await expect.poll(() => list.placeOf(100)).toBeCloseTo(place!, 0)

  await page.evaluate(() => void window.lists.nav.push('/other'))
  await expect(page.getByText('Another page')).toBeVisible()
  await expect(list.row(100)).toBeHidden()
  await page.evaluate(async () => {
    const { service, list } = window.lists
    service.rows = [1004, 1005, ...service.rows]
    list.upkeep.mayHaveChanged()
  })
  await page.evaluate(() => window.lists.nav.pop())
  await expect(page.getByText('Another page')).toBeHidden()
  await expect.poll(() => list.placeOf(100)).toBeCloseTo(place!, 0)
})

test('who is at the top of a short list sees what comes above', async ({ list, page }) => {
  await page.evaluate(async () => {
    const { service, list } = window.lists
    service.rows = service.rows.slice(0, 8)
    list.upkeep.mayHaveChanged()
  })
  await expect(page.getByRole('listitem')).toHaveCount(8)
  await page.evaluate(async () => {
    const { service, list } = window.lists
    service.rows = [1001, ...service.rows]
    list.upkeep.mayHaveChanged()
  })
  await expect(list.row(1001)).toBeInViewport()
})

test('what comes above shows, also when another row takes its place before the next frame', async ({
  list,
  page,
}) => {
  await expect(list.row(0)).toBeInViewport()
  // The sheet has a list of its own, whose rows are all of one height: the room for one is as large as for another.
  await page.evaluate(async () => {
    const { service, list, nav } = window.lists
    service.rows = [0]
    await list.refresh()
    void nav.push('/sheet')
  })
  const sheet = page.getByRole('dialog')
  await expect(sheet.getByRole('button', { name: 'Row 0' })).toBeInViewport()
  for (const [sent, arrived, delay] of [
    [300, 600, 2],
    [900, 1200, 6],
    [1500, 1800, 10],
  ] as const) {
    // Changes a row's id, as happens to a comment once it has arrived.
    await page.evaluate(
      async ([sent, arrived, delay]) => {
        const { service, list } = window.lists
        // The sheet also asks the service for its rows as it opens.
        service.rows = [arrived, 0]
        list.update(() => [sent, 0])
        await new Promise(done => setTimeout(done, delay))
        list.update(() => [arrived, 0])
      },
      [sent, arrived, delay] as const,
    )
    await expect(sheet.getByRole('button', { name: `Row ${arrived}` })).toBeInViewport({ timeout: 5000 })
    await page.evaluate(() => {
      const { service, list } = window.lists
      service.rows = [0]
      list.update(() => [0])
    })
    await expect(sheet.getByRole('listitem')).toHaveCount(1)
  }
})

test('rows that something else than scrolling has moved take no press at first, and only they', async ({
  list,
  page,
}) => {
  await page.evaluate(() => {
    const held = new Set<string>()
    const note = (news: readonly MutationRecord[]) => {
      for (const { target } of news) if ((target as Element).ariaDisabled) held.add(target.textContent!)
    }
    const changes = { subtree: true, attributeFilter: ['aria-disabled'] }
    new MutationObserver(note).observe(document.querySelector('ul')!, changes)
    Object.assign(window, { held })
  })
  const expectHeld = async (...rows: number[]) => {
    const held = () => page.evaluate(() => [...(Reflect.get(window, 'held') as Set<string>)].sort())
    await expect.poll(held).toEqual(rows.map(n => `Row ${n}`))
    await page.evaluate(() => (Reflect.get(window, 'held') as Set<string>).clear())
  }
  const leave = (row: number) =>
    page.evaluate(gone => window.lists.list.update(rows => rows.filter(each => each !== gone)), row)

  await leave(2)
  await expectHeld(3, 4, 5)
  // A row that shrinks away.
  await list
    .row(3)
    .evaluate(row => row.animate({ height: ['351px', '0px'] }, { duration: 300, fill: 'forwards' }).finished)
  await expectHeld(4, 5, 6)
  // Something that comes above the whole list, and before the browser tells that the member has scrolled.
  const comeAbove = (row: number) =>
    list.row(row).evaluate(button => {
      button.scrollIntoView({ block: 'center' })
      const { y } = button.getBoundingClientRect()
      const news = document.createElement('p')
      news.style.height = '80px'
      button.closest('ul')!.before(news)
      return y
    })
  await comeAbove(0)
  await expectHeld(0, 1, 3, 4, 5, 6)
  await list.scrollTo(100)
  const place = await comeAbove(100)
  await expect.poll(() => list.placeOf(100)).toBeCloseTo(place, 0)
  await page.evaluate(() => window.lists.list.update(rows => [1001, 1002, ...rows]))
  await leave(100)
  await expectHeld(101, 102)
})

test('whoever uses keys or a screen reader presses the row that they have chosen, though it has just moved', async ({
  list,
}) => {
  const heard = await list.row(3).evaluate(async row => {
    const heard: string[] = []
    row.addEventListener('click', event => heard.push((event as MouseEvent).detail > 0 ? 'finger' : 'key'))
    // Not frame by frame: on a busy machine, one may come only when the row takes presses again.
    const hasMoved = new Promise<void>(done => {
      const note = () => row.closest('[aria-disabled]') && done()
      new MutationObserver(note).observe(document, { subtree: true, attributeFilter: ['aria-disabled'] })
    })
    window.lists.list.update(rows => rows.filter(each => each !== 2))
    await hasMoved
    for (const detail of [0, 1])
      row.dispatchEvent(new MouseEvent('click', { detail, bubbles: true, cancelable: true }))
    return heard
  })
  expect(heard).toEqual(['key'])
})

test('a finger pulls for news at the top, and only there', async ({ list, page }) => {
  await page.evaluate(() => {
    const { service } = window.lists
    service.rows = [1001, ...service.rows]
  })
  await list.drag(-400)
  await expect(list.row(0)).not.toBeInViewport()
  await list.drag(100)
  await expect(list.row(1001)).toHaveCount(0)
  await page.evaluate(() => window.lists.view.current!.scrollToTop())
  await expect(list.row(0)).toBeInViewport()
  await list.drag(60)
  await list.drag(300)
  await expect(list.row(1001)).toBeInViewport()
  expect((await list.requests).filter(cursor => cursor === '0')).toHaveLength(2)
})

test('a finger pulls an empty list as well, also by its words', async ({ list, page }) => {
  await page.evaluate(() => {
    window.lists.service.rows = []
    return window.lists.list.refresh()
  })
  const words = page.getByText('No rows')
  await expect(words).toBeVisible()
  const { y, height } = (await words.boundingBox())!
  expect(y < 450 && y + height > 450).toBe(true)
  await page.evaluate(() => {
    window.lists.service.rows = [7]
  })
  await list.drag(300)
  await expect(list.row(7)).toBeVisible()
})

test('in a sheet, the finger that would pull the list takes the sheet down', async ({ list, page }) => {
  await page.evaluate(() => void window.lists.nav.push('/sheet'))
  const sheet = page.getByRole('dialog')
  await expect(sheet.getByRole('button', { name: 'Row 0' })).toBeInViewport()
  await page.waitForFunction(() => window.lists.nav.top.phase === 'here')
  const reads = async () => (await list.requests).filter(cursor => cursor === '0').length
  // The sheet has the same list as the page below, and reads it anew as it opens.
  await expect.poll(reads).toBe(2)
  await list.drag(380)
  await expect(sheet).toHaveCount(0)
  expect(await reads()).toBe(2)
})

test('the keyboard refreshes too', async ({ list, page }) => {
  await page.keyboard.press('Tab')
  await expect(page.getByRole('button', { name: 'Refresh' })).toBeFocused()
  await expect(page.getByRole('button', { name: 'Refresh' })).toBeInViewport({ ratio: 1 })
  await page.keyboard.press('Enter')
  await expect.poll(async () => (await list.requests).filter(cursor => cursor === '0').length).toBe(2)
})

test('what fails at the end waits for "Retry" there', async ({ list, page }) => {
  await page.evaluate(() => {
    window.lists.service.status = 500
  })
  const retry = page.getByRole('button', { name: 'Retry' })
  for (let i = 0; i < 30 && !(await retry.isVisible()); i++) await list.drag(-600)
  await retry.click()
  await expect(retry).toBeEnabled()
  await page.evaluate(() => {
    window.lists.service.status = 200
  })
  const last = Number((await list.requests).at(-1))
  await retry.click()
  await expect(list.row(last)).toBeVisible()
})

test('rows that turn out small leave room for more of them, also on a slow phone', async ({ list, page }) => {
  await page.addInitScript(() => {
    const small = '<style>li button { height: 60px !important }</style>'
    document.addEventListener('DOMContentLoaded', () => document.head.insertAdjacentHTML('beforeend', small))
  })
  await list.devtools.send('Emulation.setCPUThrottlingRate', { rate: 6 })
  await page.reload()
  await expect.poll(async () => (await list.requests).length).toBeGreaterThan(1)
})

test('more comes also when a busy page hears of the end late', async ({ list, page }) => {
  await page.addInitScript(() => {
    window.IntersectionObserver = class extends IntersectionObserver {
      constructor(callback: IntersectionObserverCallback, options?: IntersectionObserverInit) {
        const looks: IntersectionObserverEntry[] = []
        super((news, observer) => {
          if (looks.push(...news) === news.length) setTimeout(() => callback(looks.splice(0), observer), 150)
        }, options)
      }
    }
  })
  await page.reload()
  await expect(list.row(0)).toBeVisible()
  await expect(async () => {
    await page.evaluate(() => document.querySelector('ul')!.parentElement!.scrollTo(0, 1_000_000))
    expect((await list.requests).length).toBeGreaterThan(8)
  }).toPass({ intervals: [50] })
})

test('a fast ride finds the next rows there, a slow one does not ask for them yet', async ({
  list,
  page,
}) => {
  const scroller = page.locator('ul').locator('..')
  for (let i = 0; i < 5; i++) {
    await scroller.evaluate(box => box.scrollBy(0, 10))
    await page.waitForTimeout(50)
  }
  expect(await list.requests).toEqual(['0'])
  await scroller.evaluate(async box => {
    const frame = () => new Promise(requestAnimationFrame)
    // Fast also where a frame takes long.
    for (const way of [10, 740]) {
      box.scrollBy(0, way)
      await frame()
    }
  })
  await expect.poll(() => list.requests).toContain('20')
})
