/**
 * The files that the patterns name. A pattern without a file is a mistake, for that was moved or renamed: otherwise the
 * build would go on as if nobody had ever named it.
 */
export function namedFiles(files: Iterable<string>, patterns: readonly RegExp[]): Set<string> {
  const all = [...files]
  const found = patterns.map(pattern => {
    const named = all.filter(file => pattern.test(file))
    if (named.length === 0) throw new Error(`No file is named ${pattern} any more: mend the pattern in tools`)
    return named
  })
  return new Set(found.flat())
}
