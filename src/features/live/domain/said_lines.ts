import type { LiveChatMessage } from './stream_details'

/** What was said in a stream since the member came, the oldest first. */
export type SaidLines = readonly LiveChatMessage[]

const most = 200

export const withoutLine = (lines: SaidLines, id: string): SaidLines => lines.filter(each => each.id !== id)

/** The service gives ids in the order in which all others read: the answer to an own line may come long after it. */
export function withLine(lines: SaidLines, line: LiveChatMessage): SaidLines {
  if (lines.some(each => each.id === line.id)) return lines
  const place = lines.findLastIndex(each => each.id < line.id) + 1
  return lines.toSpliced(place, 0, line).slice(-most)
}

/** `newest`: a page of what was said since the member came, the newest first. */
export function withPage(lines: SaidLines, newest: SaidLines): SaidLines {
  const page = newest.toReversed()
  const first = page[0]
  // What is as young as the page and isn't in it has been deleted.
  const before = first ? lines.filter(each => each.id < first.id) : []
  return [...before, ...page].slice(-most)
}
