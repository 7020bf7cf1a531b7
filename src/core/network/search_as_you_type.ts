import type { Ref } from '@/platform/container/container'
import { wait } from '@/platform/time/timers'
import { countLetters } from '../letters'
import type { LoadedValue } from '../values/loaded_value'
import { readOnce } from '../values/read_once'

const pause = 300

/** Counted as people count: an emoji is one, and the "@" of a username is none. */
export function queryIsLongEnough(text: string, minimum: number): boolean {
  return countLetters(text.trim().replace(/^@/, '')) >= minimum
}

/** The whole work of a provider that belongs to one query: nothing is asked for a text that is too short. */
export function searchAsYouType<T>(
  ref: Ref,
  query: string,
  minimum: number,
  search: (query: string, signal: AbortSignal) => Promise<readonly T[]>,
): LoadedValue<readonly T[]> {
  const text = query.trim()
  const isMeant = text !== '' && queryIsLongEnough(text, minimum)
  return readOnce(ref, async () => (isMeant ? debouncedSearch(ref, signal => search(text, signal)) : []))
}

/** For the provider of one query: asks only when its text has stood for a moment, and gives up with it. */
export async function debouncedSearch<T>(ref: Ref, search: (signal: AbortSignal) => Promise<T>): Promise<T> {
  const end = new AbortController()
  ref.onDispose(() => end.abort())
  await wait(pause)
  // When the text has changed, its provider is left at once, but ends a little later: nothing is asked in between.
  while (ref.isCurrent && !ref.isWanted) await wait(50)
  end.signal.throwIfAborted()
  return search(end.signal)
}
