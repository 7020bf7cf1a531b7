const letters = new Intl.Segmenter()

/** The first letters of the first two words. */
export function initialsOf(name: string): string {
  const words = name.trim().split(/\s+/).slice(0, 2)
  return words.map(word => firstLetter(word).toUpperCase()).join('')
}

/** Whole, also when it is made of several characters, as many emoji are. */
function firstLetter(word: string): string {
  return letters.segment(word)[Symbol.iterator]().next().value?.segment ?? ''
}
