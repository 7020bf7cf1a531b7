/** A name after an "@", with its place in the text. */
export interface LiveMention {
  readonly start: number
  readonly end: number
  /** Without the "@"; of one that is being written, only what stands before the cursor. */
  readonly query: string
}

const token = /@([a-zA-Z0-9_.]*)/g
/** Next to such characters, an "@" belongs to an address, a longer name or another script. */
const gluedBefore = /[\p{L}\p{N}_.@]$/u
const gluedAfter = /^[\p{L}\p{N}_@]/u

function* tokensOf(text: string): Generator<LiveMention> {
  for (const { index: start, 0: whole, 1: query = '' } of text.matchAll(token)) {
    const end = start + whole.length
    if (gluedBefore.test(text.slice(0, start)) || gluedAfter.test(text.slice(end))) continue
    yield { start, end, query }
  }
}

export const findMentions = (text: string) => [...tokensOf(text)].filter(({ query }) => query !== '')

/** Whether somebody of this name is meant. */
export const addresses = (text: string, username: string | undefined) =>
  username !== undefined &&
  findMentions(text).some(({ query }) => query.toLowerCase() === username.toLowerCase())

/** The name that is being written at the cursor. */
export function findMentionAt(text: string, cursor: number): LiveMention | undefined {
  for (const { start, end } of tokensOf(text))
    if (start < cursor && cursor <= end) return { start, end, query: text.slice(start + 1, cursor) }
  return undefined
}

/** A text, and what is selected in it. */
export interface Selected {
  readonly text: string
  readonly start: number
  readonly end: number
}

/** Puts in a name, with spaces where they are missing. One that is being written there is replaced. */
export function insertMention({ text, start, end }: Selected, username: string): Selected {
  const written = start === end ? findMentionAt(text, start) : undefined
  const before = text.slice(0, written?.start ?? start)
  const after = text.slice(written?.end ?? end)
  const space = written || before === '' || /\s$/.test(before) ? '' : ' '
  const gap = after === '' || gluedAfter.test(after) ? ' ' : ''
  const upToHere = `${before}${space}@${username}${gap}`
  const cursor = upToHere.length + (after.startsWith(' ') ? 1 : 0)
  return { text: upToHere + after, start: cursor, end: cursor }
}
