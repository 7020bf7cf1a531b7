import { provider } from './container/container'
import { wait } from './timers'

/** The copy of the app that starts without a network, and the newer build that may take its place. */
export interface Updates {
  /** True when the service hands out another build than this one. */
  find(): Promise<boolean>
  /** Starts the app again, with the newest build that can be had. Fails where nothing can be had. */
  restart(): Promise<void>
}

export const updatesProvider = provider<Updates>('updates', () => new WorkerUpdates(), { keepAlive: true })

class WorkerUpdates implements Updates {
  async find() {
    return !(await newestPage()).includes(new URL(import.meta.url).pathname)
  }

  readonly restart = async () => {
    // Without a network the app starts again as it is.
    const hasCopy = await completeNewestCopy().catch(() => true)
    // And without a copy, the browser would put an error of its own in the place of the app.
    if (!hasCopy) await newestPage()
    location.reload()
  }
}

async function newestPage(): Promise<string> {
  const page = await fetch('/', { cache: 'no-store' })
  if (!page.ok) throw new Error(`The app's page was answered with ${page.status}`)
  return page.text()
}

/** The service worker lets it take over between two pages. False when the phone has no copy at all. */
async function completeNewestCopy(): Promise<boolean> {
  const registration = await navigator.serviceWorker?.getRegistration().catch(() => undefined)
  if (!registration?.active) return false
  const { installing } = await registration.update()
  if (installing)
    await new Promise<void>(complete => {
      installing.addEventListener('statechange', () => complete())
    })
  return true
}

/**
 * Keeps the app on the phone, and tells whether all of it is there. Browsers refuse this in private windows: the app
 * then needs the network.
 */
export async function keepOfflineCopy(): Promise<boolean> {
  // The first screen has the line and the processor to itself.
  await wait(3_000)
  if (!navigator.serviceWorker) return false
  await navigator.serviceWorker.register('/service_worker.js', { type: 'module', updateViaCache: 'none' })
  return (await navigator.serviceWorker.ready).active !== null
}
