let segmenter: Intl.Segmenter | undefined

/** In units. The browser's time for a text grows with the square of its length: a long one goes in pieces. */
const piece = 500

/** Where each letter ends, as people count: an emoji is one, however it is put together. */
function* endsOfLetters(text: string) {
  segmenter ??= new Intl.Segmenter()
  for (let start = 0, size = piece; start < text.length; ) {
    // Half a sign would pass for a letter of its own.
    const cut = start + size + (text.codePointAt(start + size - 1)! > 0xffff ? 1 : 0)
    let end = start
    for (const { index, segment } of segmenter.segment(text.slice(start, cut))) {
      // The letter at the cut may go on behind it, and begins the next piece.
      if (cut < text.length && start + index + segment.length === cut) break
      end = start + index + segment.length
      yield end
    }
    // Some letters are longer than a piece.
    size = end === start ? size * 2 : piece
    start = end
  }
}

export function countLetters(text: string): number {
  let count = 0
  for (const _ of endsOfLetters(text)) count++
  return count
}

/** Reads no further than it must. */
export const isLonger = (text: string, longest: number) => shorten(text, longest) !== text

/** As much of a text as may stay, counted as people count. */
export function shorten(text: string, longest: number): string {
  // No letter is shorter than one unit of `length`, so a text this short has no more letters.
  if (text.length <= longest) return text
  let count = 0
  let end = 0
  for (const next of endsOfLetters(text)) {
    if (count++ === longest) return text.slice(0, end)
    end = next
  }
  return text
}
