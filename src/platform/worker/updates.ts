import type { BuildOrder, BuildOrders } from '../builds/release'
import { provider } from '../container/container'
import { reloadPage } from '../page/leaving'
import { makeRoom } from '../pictures/seen_pictures'
import { wait } from '../time/timers'
import { askWorker, hearWorker } from './worker_messages'

export type { CopyState, Release } from '../builds/release'

type Orders = {
  [Name in keyof BuildOrders]: (
    ...args: Parameters<BuildOrders[Name]>
  ) => Promise<ReturnType<BuildOrders[Name]>>
}

/**
 * The builds of the app on this phone. The service worker keeps them, and its `BuildKeeper` tells how one takes the
 * place of another.
 */
export interface Updates extends Orders {
  /** Where the app's own server says which build it gives out. Builds come from nowhere else. */
  readonly ownManifest: URL
  /** False in private windows, and before the first copy is complete: the app then starts as the server has it. */
  isKept(): Promise<boolean>
  /** False when the phone is full, also without the pictures that were only seen. */
  hasRoom(): Promise<boolean>
  /** Asks the browser to keep what the app stores also when others need room. */
  askForRoom(): Promise<void>
  isServerThere(): Promise<boolean>
  /** Starts the app again. Fails where that would leave the member without one. */
  restart(): Promise<void>
}

export const updatesProvider = provider<Updates>('updates', () => new WorkerUpdates(), { keepAlive: true })

/** Whether this page, and the files that it asks for, come from the phone and cost no line. */
export const isFromCopy = () => Boolean(navigator.serviceWorker?.controller)

/** In bytes: what a build stores when it first starts. */
const leastRoom = 1024 * 1024

async function isRoomy() {
  const { quota, usage = 0 } = (await navigator.storage?.estimate?.().catch(() => undefined)) ?? {}
  return quota === undefined || quota - usage > leastRoom
}

class WorkerUpdates implements Updates {
  readonly ownManifest = new URL('/release.json', location.origin)
  readonly copies: Updates['copies'] = () => this.#order('copies', [], () => [])
  readonly drop: Updates['drop'] = release => this.#order('drop', [release], () => {})
  readonly started: Updates['started'] = versionCode => this.#order('started', [versionCode], () => undefined)
  readonly hasFailed: Updates['hasFailed'] = release => this.#order('hasFailed', [release], () => false)

  // Without a worker the server's build runs anyway: nothing is to be fetched, and a new start is the update.
  readonly copy: Updates['copy'] = release =>
    this.#order('copy', [release], () => ({ status: 'complete', received: release.size }))
  readonly choose: Updates['choose'] = async release => {
    const failure = await this.#order('choose', [release], () => undefined)
    if (!failure) await this.restart()
    return failure
  }

  readonly isKept = async () => (await workerInCharge()) !== undefined

  readonly hasRoom = async () => {
    if (await isRoomy()) return true
    await makeRoom()
    return isRoomy()
  }

  readonly askForRoom = async () => void (await navigator.storage?.persist?.().catch(() => false))

  readonly restart = async () => {
    // Without a copy, the browser would put an error of its own in the place of the app.
    if (!(await this.isKept()) && !(await this.isServerThere())) throw new Error('The server gives no app')
    await reloadPage()
  }

  readonly isServerThere = () =>
    fetch('/', { cache: 'no-store' }).then(
      page => page.ok,
      () => false,
    )

  async #order<Name extends keyof BuildOrders>(
    name: Name,
    args: Parameters<BuildOrders[Name]>,
    withoutWorker: () => ReturnType<BuildOrders[Name]> | Promise<ReturnType<BuildOrders[Name]>>,
  ): Promise<ReturnType<BuildOrders[Name]>> {
    const worker = await workerInCharge()
    if (!worker) return withoutWorker()
    return askWorker(worker, 'build order', { name, args } as BuildOrder) as Promise<
      ReturnType<BuildOrders[Name]>
    >
  }
}

/** The window in which the member has chosen the build starts first; all others start once they are seen. */
async function followOtherWindow() {
  if (document.visibilityState === 'visible') await wait(3_000)
  else await new Promise(seen => document.addEventListener('visibilitychange', seen, { once: true }))
  await reloadPage()
}

async function workerInCharge(): Promise<ServiceWorker | undefined> {
  const registration = await navigator.serviceWorker?.getRegistration().catch(() => undefined)
  return registration?.active ?? undefined
}

/**
 * Keeps the app on the phone, and tells whether all of it is there. Browsers refuse this in private windows: the app
 * then needs the network.
 */
export async function keepOfflineCopy(): Promise<boolean> {
  hearWorker({
    'another build': () => {
      void followOtherWindow()
      return true
    },
  })
  // The first screen has the line and the processor to itself.
  await wait(3_000)
  if (!navigator.serviceWorker) return false
  // The pauses grow, for a full phone would fetch the same files for ever.
  for (let pause = 5_000; !(await isInstalled()); pause *= 2)
    await Promise.race([wait(pause), new Promise(back => addEventListener('online', back, { once: true }))])
  return true
}

/** One attempt. A single file that is lost on the way ends it, and the next one goes on with what is missing. */
async function isInstalled(): Promise<boolean> {
  const registration = await navigator.serviceWorker
    .register('/service_worker.js', { type: 'module', updateViaCache: 'none' })
    .catch(error => {
      // Without a network, `register` fails with a TypeError: the next attempt may work.
      if (!(error instanceof TypeError)) throw error
    })
  const worker = registration?.active ?? registration?.waiting ?? registration?.installing
  if (!worker) return false
  const isSettled = () => ['activated', 'redundant'].includes(worker.state)
  while (!isSettled())
    await new Promise(change => worker.addEventListener('statechange', change, { once: true }))
  return worker.state === 'activated'
}
