import { reporter } from '../errors/reporter'
import { type Json, present, type Reader } from '../json'
import { UnknownApiValue } from './api_enum'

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
    present({ items: readKnownItems(json, 'items', read), nextCursor: json.optional.text('nextCursor') })

/** Leaves out what only a newer version of the app knows; anything else that is wrong fails the list. */
export const readKnownItems = <T>(json: Json, key: string, read: Reader<T>): T[] =>
  json.list(key, ifKnown(read)).flat()

/** Of one item: none when this version of the app does not know it. */
export const ifKnown =
  <T>(read: Reader<T>): Reader<readonly T[]> =>
  json => {
    try {
      return [read(json)]
    } catch (error) {
      if (!(error instanceof UnknownApiValue)) throw error
      reporter.recordMessage(`list item left out: ${error.message}`)
      return []
    }
  }
