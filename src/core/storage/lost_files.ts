import { FileError } from '@/platform/files/database'
import { reporter } from '../errors/reporter'

/**
 * Reads one of many records. Undefined if the phone has lost it, as when the file of a photo is gone from its disk: nothing
 * else waits for that one. `another` reads something beside it, and fails if the phone can read nothing at all now, which
 * passes.
 */
export async function unlessLost<T>(
  reading: Promise<T>,
  another: () => Promise<unknown>,
): Promise<T | undefined> {
  try {
    return await reading
  } catch (error) {
    if (!(error instanceof FileError && error.kind === 'unreadable')) throw error
    await another()
    reporter.reportError(error, 'a record that the phone has lost')
    return undefined
  }
}
