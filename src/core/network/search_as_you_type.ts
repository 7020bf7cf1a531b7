import type { Ref } from '@/platform/container/container'
import { wait } from '@/platform/timers'

const pause = 300
const characters = new Intl.Segmenter()

/** Counted as people count: an emoji is one, and the "@" of a username is none. */
export function queryIsLongEnough(text: string, minimum: number): boolean {
  return [...characters.segment(text.trim().replace(/^@/, ''))].length >= minimum
}

/** For the provider of one query: asks only when its text has stood for a moment, and gives up with it. */
export async function debouncedSearch<T>(ref: Ref, search: (signal: AbortSignal) => Promise<T>): Promise<T> {
  const end = new AbortController()
  ref.onDispose(() => end.abort())
  await wait(pause)
  return search(end.signal)
}
