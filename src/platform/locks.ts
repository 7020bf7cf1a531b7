import { Turns } from './turns'

const turns = new Turns()

/**
 * Runs one at a time for each name, in the order of the calls, across all windows of the app.
 * A window that closes lets go.
 */
export async function exclusively<T>(name: string, run: () => Promise<T>): Promise<T> {
  // Outside of a page there is only this process.
  if (typeof document === 'undefined' || !navigator.locks) return turns.take(name, run)
  return await navigator.locks.request(name, run)
}
