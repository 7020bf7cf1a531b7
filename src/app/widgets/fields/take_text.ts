import { type ChangeEvent, type CompositionEvent, type RefObject, useEffect, useState } from 'react'
import { countLetters, isLonger, shorten } from '@/core/letters'

type Field = HTMLInputElement | HTMLTextAreaElement

interface Taking {
  value: string
  onChanged: (text: string) => void
  /** In letters as people count them: an emoji is one. */
  maxLength?: number | undefined
  /** What the field takes of a text. The rest is dropped. */
  take?: ((text: string) => string) | undefined
}

/**
 * For a field that takes only what it can hold. While a keyboard composes a word, all of it stands there, for a change
 * would break that off and leave the letters in place of the chosen word. What doesn't fit goes when the word is done;
 * nobody else hears of it.
 */
export function useTakenText(field: RefObject<Field | null>, { value, onChanged, maxLength, take }: Taking) {
  usePasteLimit(field, maxLength, take)
  const [composed, setComposed] = useState<{ text: string; taken: string; before: string }>()
  const held = composed?.taken === value ? composed : undefined
  // The words were sent meanwhile, or others came back.
  if (composed && !held) setComposed(undefined)
  const before = held?.before ?? value
  const end = (target: Field) => {
    setComposed(undefined)
    onChanged(takeText(target, before, maxLength, take))
  }
  return {
    value: held?.text ?? value,
    onChange({ target, nativeEvent }: ChangeEvent<Field>) {
      if (!(nativeEvent as InputEvent).isComposing) return end(target)
      const { text: taken } = whatFits(target, before, maxLength, take)
      setComposed(taken === target.value ? undefined : { text: target.value, taken, before })
      onChanged(taken)
    },
    onCompositionEnd: ({ currentTarget }: CompositionEvent<Field>) => held && end(currentTarget),
  }
}

const everything = (text: string) => text

/**
 * What a field holds after an input. What it doesn't take is dropped, and of what is too much the new letters stay
 * away: the browser's own limit counts an emoji several times. What stood there `before` may be longer, as when words come
 * back beside others: it stays, and only becomes less. The caret stays where somebody writes.
 */
export function takeText(field: Field, before: string, longest?: number, take?: Taking['take']): string {
  const { text, caret } = whatFits(field, before, longest, take)
  if (text !== field.value) {
    // Set on the field itself: React would put the caret at the end.
    field.value = text
    if (caret !== null) field.setSelectionRange(caret, caret)
  }
  return text
}

function whatFits(
  { value, selectionEnd }: Field,
  before: string,
  longest = Number.POSITIVE_INFINITY,
  take = everything,
) {
  const behind = value.length - (selectionEnd ?? value.length)
  const caretIn = (text: string) => Math.max(0, text.length - behind)
  let text = take(value)
  if (isLonger(text, longest)) {
    const most = Math.max(longest, countLetters(before))
    const rest = text.slice(caretIn(text))
    const written = text.slice(0, caretIn(text))
    text = shorten(shorten(written, Math.max(0, most - countLetters(rest))) + rest, most)
  }
  return { text, caret: selectionEnd === null ? null : caretIn(text) }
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
function usePasteLimit(field: RefObject<Field | null>, longest?: number, take?: Taking['take']): void {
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
