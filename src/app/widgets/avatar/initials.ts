const letters = new Intl.Segmenter()

/** The first letters of the first two words. */
export function initialsOf(name: string): string {
  const words = name.trim().split(/\s+/).slice(0, 2)
  return words.map(word => firstLetter(word).toUpperCase()).join('')
}

/** The first letter as people see it: many emoji are made of several characters. */
function firstLetter(word: string): string {
  return letters.segment(word)[Symbol.iterator]().next().value?.segment ?? ''
}
