interface MessageLink {
  readonly start: number
  /** One behind the last letter. */
  readonly end: number
  readonly url: URL
}

const candidates = /(?<![\w@.])(?:https?:\/\/|www\.)[^\s<>"“”«»]+/gi
const punctuation = new Set(".,!?;:'’…")
const openings: Readonly<Record<string, string>> = { ')': '(', ']': '[', '}': '{' }

/** The web addresses in a message, in their order. */
export function messageLinks(text: string): MessageLink[] {
  return Array.from(text.matchAll(candidates)).flatMap(({ 0: candidate, index: start }) => {
    const written = trimLinkPunctuation(candidate)
    const address = /^www\./i.test(written) ? `https://${written}` : written
    const url = URL.canParse(address) ? new URL(address) : undefined
    // A name before the host is there to deceive.
    if (!url?.host || url.username || url.password) return []
    return [{ start, end: start + written.length, url }]
  })
}

/** What ends the sentence is no part of the link, nor is a bracket that was opened before it. */
function trimLinkPunctuation(link: string): string {
  const countOf = (sign: string) => link.split(sign).length - 1
  const surplus = new Map<string, number>()
  let end = link.length
  for (; end > 0; end--) {
    const sign = link[end - 1]!
    if (punctuation.has(sign)) continue
    const opening = openings[sign]
    if (opening === undefined) break
    const left = surplus.get(sign) ?? countOf(sign) - countOf(opening)
    if (left < 1) break
    surplus.set(sign, left - 1)
  }
  return link.slice(0, end)
}
