import { reporter } from '../errors/reporter'
import { Json, type JsonObject, type Reader } from '../json'
import type { LocalStore } from './local_store'

/**
 * A release may be taken back, and an older build then finds what a newer one has left. So what members have written is
 * stored with the version of its form. A build gives a higher one to whatever an older one would take for something
 * else, and to nothing more; the older one leaves that alone, and the newer one finds it again.
 */
export const isOfLaterForm = ({ version }: JsonObject, known: number) =>
  typeof version === 'number' && version > known

/** What is noted there. What this build can't read counts as nothing: no page fails for it. */
export function readNoted<T>(store: Pick<LocalStore, 'noted'>, key: string, read: Reader<T>): T | undefined {
  const noted = store.noted(key)
  try {
    return noted && read(Json.of(noted, key))
  } catch (error) {
    reporter.reportError(error, 'a note that was not read')
    return undefined
  }
}
