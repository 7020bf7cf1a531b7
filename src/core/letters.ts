let segmenter: Intl.Segmenter | undefined

/** As many signs as a text may have, counted as people see them. */
export function shorten(text: string, longest: number): string {
  // None is shorter than one unit.
  if (text.length <= longest) return text
  segmenter ??= new Intl.Segmenter()
  let count = 0
  for (const { index } of segmenter.segment(text)) if (count++ === longest) return text.slice(0, index)
  return text
}
