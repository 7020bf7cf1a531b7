import { present, type Reader } from '../json'

/** One page of a list as the service sends it. Without a cursor it is the last. */
export interface Page<T> {
  readonly items: readonly T[]
  readonly nextCursor?: string
}

/** The part of a list that was loaded so far. */
export interface Paged<T> extends Page<T> {
  /** Why the last attempt to load more failed. */
  readonly loadMoreError?: unknown
}

/** The first item that is meant, on as many pages as it takes. The search ends at an item that is too old. */
export async function findInPages<T>(
  fetchPage: (cursor?: string) => Promise<Page<T>>,
  isMeant: (item: T) => boolean,
  isTooOld: (item: T) => boolean = () => false,
): Promise<T | undefined> {
  for (let cursor: string | undefined; ; ) {
    const { items, nextCursor } = await fetchPage(cursor)
    const found = items.find(isMeant)
    if (found || nextCursor === undefined || items.some(isTooOld)) return found
    cursor = nextCursor
  }
}

export const readPage =
  <T>(read: Reader<T>): Reader<Page<T>> =>
  json =>
    present({ items: json.list('items', read), nextCursor: json.optional.text('nextCursor') })
