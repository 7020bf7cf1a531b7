import type { FocusEvent, KeyboardEvent } from 'react'
import { after } from '@/platform/time/timers'

/**
 * For whoever uses keys: the messages are one stop, with arrow keys within and the menu on Enter. The list does all of
 * it when a key is pressed, since a row that knew of this would cost something with each message that comes.
 */
export const messageKeys = { tabIndex: 0, onFocus: enter, onKeyDown: press }

/** Lies after the list, for whoever comes from below: they would else land on some button far up. */
export const messagesEnd = {
  tabIndex: 0,
  onFocus: ({ currentTarget }: FocusEvent) =>
    focusOn(lastInView(currentTarget.previousElementSibling as HTMLElement)),
}

const rowsOf = (list: HTMLElement) => [...list.querySelectorAll<HTMLElement>(':scope > ul > [aria-posinset]')]
const messageIn = (row: Element | undefined) => row?.querySelector<HTMLElement>('[data-message]')

function lastInView(list: HTMLElement) {
  const { bottom } = list.getBoundingClientRect()
  return rowsOf(list).findLast(row => row.getBoundingClientRect().top < bottom)
}

/** False when the row isn't there, or not drawn yet. */
function focusOn(row: HTMLElement | undefined) {
  const message = messageIn(row)
  if (!message) return false
  message.tabIndex = -1
  message.focus({ preventScroll: true })
  message.scrollIntoView({ block: 'nearest' })
  return true
}

function enter({ target, currentTarget: list }: FocusEvent<HTMLElement>) {
  // A finger that lands between the messages means none of them.
  if (target === list && list.matches(':focus-visible')) focusOn(lastInView(list))
}

function press(event: KeyboardEvent<HTMLElement>) {
  const { key, currentTarget: list } = event
  const target = event.target as HTMLElement
  const rows = rowsOf(list)
  const place = rows.findIndex(row => row.contains(target))
  if (key === 'Tab' && place >= 0) return leave(list, rows[place]!, target)
  if (key === 'Enter' && target.matches('[data-message]')) {
    event.preventDefault()
    target.dispatchEvent(new MouseEvent('contextmenu', { bubbles: true, cancelable: true }))
  }
  const step = { ArrowUp: -1, ArrowDown: 1 }[key]
  if (!step) return
  const { top, bottom } = list.getBoundingClientRect()
  const now = rows[place]?.getBoundingClientRect()
  const isInView = now && now.top < bottom && now.bottom > top
  // A message that is longer than the screen is read to its end first.
  if (isInView && (step < 0 ? now.top < top - 1 : now.bottom > bottom + 1)) return
  if (focusOn(isInView ? rows[place + step] : lastInView(list))) event.preventDefault()
}

/** Tab goes through what can be pressed in this message, and then past all others. */
function leave(list: HTMLElement, row: HTMLElement, from: HTMLElement) {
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
