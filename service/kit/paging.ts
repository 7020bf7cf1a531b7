import { Refusal } from './refusal'

export interface Page<T> {
  items: T[]
  nextCursor: string | null
}

const usualSize = 20

function readCursor(cursor: string): [place: string, writtenAt: number] {
  try {
    const [place, writtenAt] = JSON.parse(Buffer.from(cursor, 'base64url').toString())
    if (typeof place === 'string' && typeof writtenAt === 'number') return [place, writtenAt]
  } catch {}
  throw new Refusal(400, 'invalid_cursor', {}, 'This cursor comes from somewhere else')
}

export function cursorAt(place: string) {
  return Buffer.from(JSON.stringify([place, Date.now()])).toString('base64url')
}

export function ageOfCursor(cursor: string) {
  return Date.now() - readCursor(cursor)[1]
}

/** A page of a list that does not change while somebody reads it. */
export function pageFrom<T>(all: readonly T[], cursor: string | undefined, size = usualSize): Page<T> {
  const start = cursor === undefined ? 0 : Number(readCursor(cursor)[0])
  const end = start + size
  return { items: all.slice(start, end), nextCursor: end < all.length ? cursorAt(String(end)) : null }
}

/**
 * A page of a living list, whose keys fall from first to last. The cursor names the last row that was seen, so
 * rows that come or go meanwhile shift nothing.
 */
export function pageAfter<T>(
  all: readonly T[],
  cursor: string | undefined,
  keyOf: (item: T) => string,
  size = usualSize,
): Page<T> {
  const seen = cursor === undefined ? undefined : readCursor(cursor)[0]
  const start = seen === undefined ? 0 : all.findIndex(each => keyOf(each) < seen)
  const items = start < 0 ? [] : all.slice(start, start + size)
  const isLast = start < 0 || start + size >= all.length
  return { items, nextCursor: isLast ? null : cursorAt(keyOf(items.at(-1)!)) }
}

/** The other way: what stands before the row that the cursor names, nearest first. */
export function pageBefore<T>(
  all: readonly T[],
  cursor: string,
  keyOf: (item: T) => string,
  size = usualSize,
): Page<T> {
  const [seen] = readCursor(cursor)
  const newer = all.filter(each => keyOf(each) > seen).reverse()
  const items = newer.slice(0, size)
  return { items, nextCursor: newer.length > size ? cursorAt(keyOf(items.at(-1)!)) : null }
}
