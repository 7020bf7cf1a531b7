/*
 * Drives `RowSizes` as a page would, with numbers in place of a browser. `List` holds the current
 * window and a function that gives the true size of a row. After each new window it reports the
 * sizes of the rows shown, so that later windows rest on measured sizes there and on the average
 * elsewhere. The tests scroll or swap the keys, then check which rows are in the page and how much
 * came at once.
 */
import { expect, test } from 'vitest'
import { RowSizes, type RowWindow } from './row_window'

const screen = 800
const rows = (count: number, from = 0) => Array.from({ length: count }, (_, i) => `row ${from + i}`)

/** A list whose rows have sizes that nobody knows before they are in the page. */
class List {
  readonly sizes = new RowSizes()
  window: RowWindow
  /** The most rows that one step has added. */
  largestStep = 0

  constructor(
    keys: string[],
    readonly sizeOf: (key: string) => number,
  ) {
    this.window = this.sizes.carryOver(undefined, keys)
    this.#measure()
  }

  get shown() {
    return this.window.keys.slice(this.window.first, this.window.end)
  }

  change(keys: string[]) {
    this.window = this.sizes.carryOver(this.window, keys)
    this.#measure()
  }

  /** Scrolls, and goes on until the window has nothing more to do at this place. */
  scrollTo(start: number) {
    // `next` moves the window one step per call and returns the same object when nothing is left
    // to do, so identity ends the loop. Measuring between steps matters: the next step starts from
    // true sizes.
    for (;;) {
      const next = this.sizes.next(this.window, { start, size: screen })
      if (next === this.window) return
      const before = new Set(this.shown)
      this.window = next
      this.largestStep = Math.max(this.largestStep, this.#total(this.shown.filter(key => !before.has(key))))
      this.#measure()
    }
  }

  #measure() {
    for (const key of this.shown) this.sizes.set(key, this.sizeOf(key))
  }

  #total(keys: string[]) {
    return keys.reduce((sum, key) => sum + this.sizeOf(key), 0)
  }

  /** What the member sees: where the rows in the page begin and end, around the visible part. */
  covers(start: number) {
    const { before } = this.window
    return before <= start && before + this.#total(this.shown) >= start + screen
  }
}

test.each([
  ['large rows', () => 600],
  ['small rows', () => 56],
  ['rows of all sizes', (key: string) => 60 + ((Number(key.slice(4)) * 97) % 700)],
])(
  '%s: the visible part is always there, little is built at once, and the rest is not in the page',
  (_, sizeOf) => {
    const list = new List(rows(2000), sizeOf)
    list.scrollTo(0)
    list.largestStep = 0 // the first rows come by guess
    for (let start = 0; start < 60_000; start += 300) {
      list.scrollTo(start)
      expect(list.covers(start)).toBe(true)
      // 56 is the smallest row here, so this caps the count at 114 rows for all three cases. Small
      // rows need about 72 for five screens.
      expect(list.shown.length * 56).toBeLessThan(8 * screen)
    }
    expect(list.largestStep).toBeLessThan(2 * screen)
    list.scrollTo(0)
    expect(list.window).toMatchObject({ first: 0, before: 0 })
  },
)

test('a jump shows the rows at its end without those on the way', () => {
  const list = new List(rows(2000), () => 100)
  list.scrollTo(0)
  list.scrollTo(100_000)
  expect(list.covers(100_000)).toBe(true)
  // Row 1000 starts at 100,000. Two screens of margin reach back 1,600 pixels, to row 984, so row
  // 900 stays out.
  expect(list.shown).toContain('row 1000')
  expect(list.shown).not.toContain('row 900')
})

test.each<[string, (keys: string[]) => string[]]>([
  ['rows that come above', keys => [...rows(5, 9000), ...keys]],
  ['rows that go above', keys => keys.slice(40)],
  ['rows that come below', keys => [...keys, ...rows(20, 9000)]],
  ['a row that goes from the middle', keys => keys.filter(key => key !== 'row 100')],
])('%s leave those in the page where they are', (_, change) => {
  const list = new List(rows(200), () => 100)
  list.scrollTo(10_000)
  const before = list.shown
  list.change(change(list.window.keys as string[]))
  expect(list.shown).toEqual(before.filter(key => list.window.keys.includes(key)))
})

test('a row that goes to the top does not take the others along', () => {
  const list = new List(rows(200), () => 100)
  list.scrollTo(10_000)
  const before = list.shown
  // Row 100 is now at place 0, while the middle of the kept rows is near 104. That is further than
  // the 41 rows shown, so it is dropped instead of stretching the window from 0.
  list.change(['row 100', ...rows(200).filter(key => key !== 'row 100')])
  expect(list.shown).toEqual(before.filter(key => key !== 'row 100'))
})

test.each([
  ['small rows: a screen of them', 100, 'row 27'],
  ['large rows: the first', 600, 'row 20'],
])('who waits at the end sees new rows at once; %s', (_, size, last) => {
  const list = new List(rows(20), () => size)
  list.scrollTo(20 * size - screen)
  // The window ended with the list, so a screen of rows is added: 800 / 100 gives 8, up to row 27.
  // 800 / 600 gives 1, up to row 20.
  list.change(rows(40))
  expect(list.shown.at(-1)).toBe(last)
})

test('rows that come one by one at the end draw the list once each, and few stay in the page', () => {
  const list = new List(rows(100), () => 60)
  list.scrollTo(100 * 60 - screen)
  let drawnAgain = 0
  for (let count = 101; count <= 300; count++) {
    list.change(rows(count))
    const { window } = list
    list.scrollTo(count * 60 - screen)
    // Counts the changes that scrolling adds to the one from `change`. Rows above go about a
    // screen at a time, some 13 of them, so most arrivals add none.
    if (list.window !== window) drawnAgain++
    expect(list.shown.length * 60).toBeLessThan(6 * screen)
  }
  expect(drawnAgain).toBeLessThan(200 / 5)
})

test('another list begins at its top', () => {
  const list = new List(rows(200), () => 100)
  list.scrollTo(10_000)
  list.change(rows(50, 5000))
  expect(list.window).toMatchObject({ first: 0, before: 0 })
  list.change([])
  expect(list.shown).toEqual([])
  list.scrollTo(0)
})
