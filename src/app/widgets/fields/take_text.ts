import { type RefObject, useEffect } from 'react'
import { countLetters, isLonger, shorten } from '@/core/letters'

const everything = (text: string) => text

/**
 * What a field holds after an input. What it doesn't take is dropped, and of what is too much the new letters stay
 * away: the browser's own limit counts an emoji several times. What stood there `before` may be longer, as when words come
 * back beside others: it stays, and only becomes less. The caret stays where somebody writes.
 */
export function takeText(
  field: HTMLInputElement | HTMLTextAreaElement,
  before: string,
  longest = Number.POSITIVE_INFINITY,
  take = everything,
): string {
  const { value, selectionEnd } = field
  const behind = value.length - (selectionEnd ?? value.length)
  const caretIn = (text: string) => Math.max(0, text.length - behind)
  let text = take(value)
  if (isLonger(text, longest)) {
    const most = Math.max(longest, countLetters(before))
    const rest = text.slice(caretIn(text))
    const written = text.slice(0, caretIn(text))
    text = shorten(shorten(written, Math.max(0, most - countLetters(rest))) + rest, most)
  }
  if (text !== value) {
    // Set on the field itself: React would put the caret at the end.
    field.value = text
    if (selectionEnd !== null) field.setSelectionRange(caretIn(text), caretIn(text))
  }
  return text
}

/** How many letters may come that are then dropped, as from an address that is pasted for its number. */
const spare = 1000

/** Safari has already cut a paste when it tells of the input, and keyboards put in what was copied without a paste. */
const events = ['paste', 'drop', 'beforeinput']

/**
 * Keeps the app going when somebody pastes a book: the browser would lay out the whole of it before `takeText` hears of
 * that. The browser itself does the cutting, by a limit in its own units, and so it can also undo. Only of a paste is it
 * known which letters it replaces. All else just may not be far too long, and `takeText` does the rest.
 */
export function usePasteLimit(
  field: RefObject<HTMLInputElement | HTMLTextAreaElement | null>,
  longest?: number,
  take?: (text: string) => string,
): void {
  const isExact = longest !== undefined && !take
  useEffect(() => {
    const current = field.current!
    const limit = (event: Event) => {
      const { data, inputType, clipboardData, dataTransfer } = event as InputEvent & ClipboardEvent
      const text = data ?? (clipboardData ?? dataTransfer)?.getData('text/plain') ?? ''
      const { value, selectionStart, selectionEnd } = current
      let rest = value
      let room = Math.max(longest ?? 0, value.length) + spare
      if (isExact && (clipboardData || inputType === 'insertFromPaste')) {
        rest = value.slice(0, selectionStart!) + value.slice(selectionEnd!)
        room = Math.max(longest, countLetters(value)) - countLetters(rest)
      }
      const part = shorten(text, room)
      if (part === text) current.removeAttribute('maxlength')
      else current.maxLength = rest.length + part.length
    }
    for (const event of events) current.addEventListener(event, limit)
    return () => {
      for (const event of events) current.removeEventListener(event, limit)
    }
  }, [field, longest, isExact])
}
