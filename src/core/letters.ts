let segmenter: Intl.Segmenter | undefined

const lettersOf = (text: string) => (segmenter ??= new Intl.Segmenter()).segment(text)

/** As people count: an emoji is one, however it is put together. */
export function countLetters(text: string): number {
  let count = 0
  for (const _ of lettersOf(text)) count++
  return count
}

/** As much of a text as may stay, counted as people count. */
export function shorten(text: string, longest: number): string {
  // No letter is shorter than one unit of `length`, so a text this short has no more letters.
  if (text.length <= longest) return text
  let count = 0
  for (const { index } of lettersOf(text)) if (count++ === longest) return text.slice(0, index)
  return text
}
