import { countLetters, shorten } from '@/core/letters'

/**
 * What a field holds after an input: of what is too much, the new letters stay away. The browser's own limit counts an
 * emoji several times.
 */
export function takeText(
  field: HTMLInputElement | HTMLTextAreaElement,
  longest = Number.POSITIVE_INFINITY,
): string {
  const { value, selectionEnd } = field
  if (value.length <= longest || countLetters(value) <= longest) return value
  const end = selectionEnd ?? value.length
  const behind = value.slice(end)
  const taken = shorten(value.slice(0, end), Math.max(0, longest - countLetters(behind)))
  // By the field itself: so the caret stays where somebody writes.
  field.value = shorten(taken + behind, longest)
  if (selectionEnd !== null) field.setSelectionRange(taken.length, taken.length)
  return field.value
}
