const tails = new Map<string, Promise<unknown>>()

/**
 * Runs one at a time for each name, in the order of the calls, across all windows of the app.
 * A window that closes lets go.
 */
export async function exclusively<T>(name: string, run: () => Promise<T>): Promise<T> {
  if (globalThis.navigator?.locks) return await navigator.locks.request(name, run)

  // Outside of a browser there is only this process.
  const turn = (tails.get(name) ?? Promise.resolve()).then(run)
  const tail = turn
    .catch(() => {})
    .then(() => {
      if (tails.get(name) === tail) tails.delete(name)
    })
  tails.set(name, tail)
  return turn
}
