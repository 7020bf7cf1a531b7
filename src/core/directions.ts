const [endOfTurn, endOfIsland] = ['\u202c', '\u2069']
/** The signs that turn the direction of what follows, or set it apart, with the sign that ends each. */
const ends: Readonly<Record<string, string>> = {
  ...{ '\u202a': endOfTurn, '\u202b': endOfTurn, '\u202d': endOfTurn, '\u202e': endOfTurn },
  ...{ '\u2066': endOfIsland, '\u2067': endOfIsland, '\u2068': endOfIsland },
}
const anyOfThem = /[\u202a-\u202e\u2066-\u2069]/

/** Keeps signs for directions within the text: one in a name would write the whole row around it backwards. */
export const keptToItself = (text: string) =>
  anyOfThem.test(text) ? text.split('\n').map(lineKeptToItself).join('\n') : text

function lineKeptToItself(line: string): string {
  const open: string[] = []
  const signs = Array.from(line, sign => {
    if (ends[sign]) open.push(ends[sign])
    else if (sign === endOfTurn || sign === endOfIsland) {
      const begun = sign === endOfIsland ? open.lastIndexOf(sign) : open.length - 1
      // The sign would end something that was begun outside of the text.
      if (open[begun] !== sign) return ''
      open.length = begun
    }
    return sign
  })
  return [...signs, ...open.reverse()].join('')
}
