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

export const readPage =
  <T>(read: Reader<T>): Reader<Page<T>> =>
  json =>
    present({ items: json.list('items', read), nextCursor: json.optional.text('nextCursor') })
