import type { FocusEvent, KeyboardEvent } from 'react'
import { after } from '@/platform/time/timers'

/**
 * For whoever uses keys: long lists whose rows have much to press are one stop. Arrow keys lead from row to row, Enter
 * opens the menu that a finger gets by resting there, and Tab goes through what can be pressed in this row. What is
 * pressed before its row has come waits for it.
 *
 * These properties are for what scrolls, by where its list opens. Its rows have `data-stop`, and `rowsEnd` follows it.
 * Without rows there is nothing to stop at: both are left out then.
 * The list does all of it when a key is pressed, since a row that knew of this would cost something with each that comes.
 */
export const rowKeys = {
  top: { tabIndex: 0, onFocus: follow(firstInView), onKeyDown: press },
  end: { tabIndex: 0, onFocus: follow(lastInView), onKeyDown: press },
}

/** Lies after the list, for whoever comes from below: they would else land on some button far up. */
export const rowsEnd = {
  tabIndex: 0,
  onFocus: ({ currentTarget }: FocusEvent) =>
    focusOn(lastInView(currentTarget.previousElementSibling as HTMLElement)),
}

const steps: Readonly<Record<string, number>> = { ArrowUp: -1, ArrowDown: 1 }

/** The row that had the focus last, and the one before it: those that follow a row which is gone follow that. */
let last: { readonly row: HTMLElement; readonly before: HTMLElement | undefined } | undefined
/** What was pressed since a row was missing. */
let early: string[] | undefined

const rowsOf = (list: HTMLElement) => [...list.querySelectorAll<HTMLElement>('[data-stop]')]

/** The place of a row in its list, unless that has no count. */
const itemOf = (row: HTMLElement) => row.closest('[aria-posinset]')

const focusedIn = (list: HTMLElement) => list.querySelector<HTMLElement>(':focus')

function firstInView(list: HTMLElement) {
  const { top } = list.getBoundingClientRect()
  return rowsOf(list).find(row => row.getBoundingClientRect().bottom > top)
}

function lastInView(list: HTMLElement) {
  const { bottom } = list.getBoundingClientRect()
  return rowsOf(list).findLast(row => row.getBoundingClientRect().top < bottom)
}

function focusOn(row: HTMLElement | undefined) {
  if (!row) return
  row.tabIndex = -1
  row.focus({ preventScroll: true })
  row.scrollIntoView({ block: 'nearest' })
}

function follow(opening: (list: HTMLElement) => HTMLElement | undefined) {
  return ({ target, currentTarget: list }: FocusEvent<HTMLElement>) => {
    // A finger that lands between the rows means none of them.
    if (target === list) return list.matches(':focus-visible') && focusOn(opening(list))
    const rows = rowsOf(list)
    const place = rows.findIndex(row => row.contains(target))
    if (place >= 0) last = { row: rows[place]!, before: rows[place - 1] }
    return undefined
  }
}

function press(event: KeyboardEvent<HTMLElement>) {
  const { key, shiftKey, currentTarget: list } = event
  const target = event.target as HTMLElement
  if (key === 'Tab') {
    const rows = rowsOf(list)
    const row = rows.find(each => each.contains(target))
    const next = row && rows[rows.indexOf(row) + 1]
    // What stands above the rows leads into them.
    if (next && !shiftKey && !itemOf(row) && itemOf(next)) next.tabIndex = 0
    // What had the focus may be gone: then the list around it has it.
    else if (row || (target !== list && target.querySelector('[data-stop]'))) leave(list, row, target)
  } else if (key in steps || (key === 'Enter' && target.matches('[data-stop]'))) {
    if (early) early.push(key)
    else if (!run(list, [key])) return
    event.preventDefault()
  }
}

/** Does what was pressed, as far as the rows for it are there. False when the browser is to do it. */
function run(list: HTMLElement, keys: string[]) {
  for (const [i, key] of keys.entries()) {
    const focused = focusedIn(list)
    if (key === 'Enter') {
      const menu = new MouseEvent('contextmenu', { bubbles: true, cancelable: true })
      if (focused?.dispatchEvent(menu)) return false
      continue
    }
    const step = steps[key]!
    const row = rowsOf(list).find(each => each.contains(focused))
    if (row && isLonger(list, row, step)) return false
    const next = nextOf(list, row, step)
    if (next) {
      focusOn(next)
      continue
    }
    if (!(row && isToCome(list, row, step))) return false
    wait(list, keys.slice(i))
    return true
  }
  return true
}

const isInView = (list: HTMLElement, row: HTMLElement) => {
  const [here, box] = [row, list].map(each => each.getBoundingClientRect())
  return here!.top < box!.bottom && here!.bottom > box!.top
}

/** A row that is longer than the screen is read to its end first. */
function isLonger(list: HTMLElement, row: HTMLElement, step: number) {
  const [here, box] = [row, list].map(each => each.getBoundingClientRect())
  return isInView(list, row) && (step < 0 ? here!.top < box!.top - 1 : here!.bottom > box!.bottom + 1)
}

function nextOf(list: HTMLElement, row: HTMLElement | undefined, step: number) {
  const rows = rowsOf(list)
  if (row && isInView(list, row)) return rows[rows.indexOf(row) + step]
  if (!row && last && !last.row.isConnected) {
    const { before } = last
    if (!before || rows.includes(before))
      return step < 0 ? before : rows[before ? rows.indexOf(before) + 1 : 0]
  }
  return lastInView(list)
}

/** There are more rows this way: they are not drawn yet, or still on their way to this phone. */
function isToCome(list: HTMLElement, row: HTMLElement, step: number) {
  const item = itemOf(row)
  const end = step < 0 ? '1' : item?.getAttribute('aria-setsize')
  if (item && item.getAttribute('aria-posinset') !== end) return true
  const side = step < 0 ? Node.DOCUMENT_POSITION_PRECEDING : Node.DOCUMENT_POSITION_FOLLOWING
  const signs = [...list.querySelectorAll(':scope > [role="progressbar"]')]
  return signs.some(each => row.compareDocumentPosition(each) & side)
}

/** Goes on when the list has changed, unless the member has left the row. */
function wait(list: HTMLElement, keys: string[]) {
  const focused = focusedIn(list)!
  const end = () => {
    early = undefined
    changes.disconnect()
    focused.removeEventListener('blur', end)
  }
  const changes = new MutationObserver(() => {
    end()
    if (focusedIn(list) === focused) run(list, keys)
  })
  early = keys
  changes.observe(list, { childList: true, subtree: true })
  focused.addEventListener('blur', end)
}

/** Tab goes through what can be pressed in this row, and then past all others. */
function leave(list: HTMLElement, row: HTMLElement | undefined, from: HTMLElement) {
  const others = rowsOf(list).filter(each => each !== row)
  const ends = [list, list.nextElementSibling as HTMLElement]
  const close = (isClosed: boolean) => {
    for (const each of others) each.inert = isClosed
    for (const each of ends) each.tabIndex = isClosed ? -1 : 0
  }
  close(true)
  // Right after this event, the browser chooses where the focus goes. On a busy phone, the next key is there before a timer.
  const open = () => close(false)
  from.addEventListener('blur', open, { once: true })
  after(0, open)
}
