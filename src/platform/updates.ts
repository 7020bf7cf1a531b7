import { provider } from './container/container'

/** The copy of the app that starts without a network, and the newer build that may take its place. */
export interface Updates {
  /** Asks for a newer build; true when one is complete and waits to take over. */
  find(): Promise<boolean>
  /** Starts the app again, with the newest build that there is. */
  restart(): void
}

export const updatesProvider = provider<Updates>('updates', () => new WorkerUpdates(), { keepAlive: true })

class WorkerUpdates implements Updates {
  async find() {
    const registration = await navigator.serviceWorker?.getRegistration()
    // Without a kept copy the page always comes fresh from the network.
    if (!registration) return true
    const { installing, waiting } = await registration.update()
    if (!installing) return Boolean(waiting)
    await new Promise<void>(settled => {
      installing.addEventListener('statechange', () => installing.state === 'installing' || settled())
    })
    return installing.state === 'installed'
  }

  // The service worker lets a waiting build take over between two pages.
  readonly restart = () => location.reload()
}

/** Keeps the app on the phone. Browsers refuse this in private windows: the app then needs the network. */
export async function keepOfflineCopy(): Promise<void> {
  // The first screen has the line to itself.
  if (document.readyState !== 'complete')
    await new Promise(loaded => addEventListener('load', loaded, { once: true }))
  await navigator.serviceWorker?.register('/service_worker.js', { type: 'module', updateViaCache: 'none' })
}
