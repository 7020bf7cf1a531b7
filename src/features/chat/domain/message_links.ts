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
    if (!url?.host || !readsAsItLeads(address)) return []
    return [{ start, end: start + written.length, url }]
  })
}

const turning = /[\u061c\u200e\u200f\u202a-\u202e\u2066-\u2069]/
const inLatin = /^[a-z\d._-]+$/i
const inOtherLetters = /^(?!.*\p{Script=Latin})[\p{L}\p{M}\d.-]+$/u

/**
 * Some addresses are written to deceive: with a name before the host, signs that turn the direction, a letter that only
 * looks Latin, or one that only looks like a slash. They stay what they are, a text.
 */
function readsAsItLeads(address: string): boolean {
  const [, host = ''] = /^https?:\/\/(?:www\.)?([^/?#\\]*?)(?::\d+)?(?=[/?#\\]|$)/i.exec(address) ?? []
  return !turning.test(address) && (inLatin.test(host) || inOtherLetters.test(host))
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
