/**
 * Loads what a tap wants to open. The second of two quick taps gets nothing while that is on its way: on a slow line
 * it would open twice.
 */
export function forOneTap<T>(load: () => Promise<T>): () => Promise<T | undefined> {
  let isLoading = false
  return async () => {
    if (isLoading) return undefined
    isLoading = true
    try {
      return await load()
    } finally {
      isLoading = false
    }
  }
}
