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
