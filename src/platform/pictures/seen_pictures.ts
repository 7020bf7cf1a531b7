import { exclusively } from '../page/locks'

/** What one account has seen, as the service worker keeps it. */
export const albumOf = (owner: string) => `pictures of ${owner}`

export const albums = async () => (await caches.keys()).filter(name => name.startsWith(albumOf('')))

/** Whatever has passed the browser's refusal on. */
export const meansFull = (error: unknown): boolean =>
  error instanceof Error && (error.name === 'QuotaExceededError' || meansFull(error.cause))

/**
 * Stores something that a member would miss. If the phone is full, the pictures that somebody has only seen go for it: they
 * can be had again.
 */
export async function withRoom<T>(store: () => Promise<T>): Promise<T> {
  try {
    return await store()
  } catch (error) {
    if (!meansFull(error)) throw error
    await makeRoom()
    return store()
  }
}

/** Whoever finds the phone full in the same moment, page or service worker, waits until the room is there. */
export const makeRoom = () =>
  exclusively('room', async () => {
    for (const name of await albums()) {
      const album = await caches.open(name)
      // One by one: an album as a whole would take its room until nobody holds it any more.
      await Promise.all((await album.keys()).map(picture => album.delete(picture)))
    }
  }).catch(() => {
    // Private windows may have no such place.
  })
