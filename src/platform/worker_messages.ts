import type { PictureOwners } from './pictures/picture_keeper'

/** What pages tell the service worker. */
interface WorkerMessages {
  'picture owners': PictureOwners
}

type Hearers = { readonly [Name in keyof WorkerMessages]: (content: WorkerMessages[Name]) => unknown }

/** Once there is a worker: a first visit begins without one, and a private window stays so. */
export async function tellWorker<Name extends keyof WorkerMessages>(
  name: Name,
  content: WorkerMessages[Name],
): Promise<void> {
  const registration = await globalThis.navigator?.serviceWorker?.ready
  registration?.active?.postMessage({ name, content })
}

/** The worker lives until each has been dealt with. Pages of another build may say what this one doesn't know. */
export function hearPages(worker: ServiceWorkerGlobalScope, hearers: Hearers) {
  worker.addEventListener('message', event => {
    const { name, content } = (event.data ?? {}) as { name?: keyof WorkerMessages; content: never }
    if (name && Object.hasOwn(hearers, name)) event.waitUntil(Promise.resolve(hearers[name](content)))
  })
}
