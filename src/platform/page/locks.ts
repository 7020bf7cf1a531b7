import { Turns } from '../time/turns'

const turns = new Turns()

/**
 * Runs one at a time for each name, in the order of the calls, across all windows of the app and its service worker.
 * Whoever ends meanwhile lets go.
 */
export async function exclusively<T>(name: string, run: () => Promise<T>): Promise<T> {
  // Outside of the browser there is only this process.
  const isInBrowser = 'document' in globalThis || 'ServiceWorkerGlobalScope' in globalThis
  if (!isInBrowser || !navigator.locks) return turns.take(name, run)
  return await navigator.locks.request(name, run)
}
