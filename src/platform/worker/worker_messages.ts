import type { BuildOrder } from '../builds/release'
import type { PictureOwners } from '../pictures/picture_keeper'
import { after } from '../time/timers'

/** Texts by name, as they came from the service. */
type Push = { readonly [key: string]: unknown }

/** What pages tell the service worker. */
interface ToWorker {
  'picture owners': PictureOwners
  /** A push that came to a page by another road. */
  push: Push
  'build order': BuildOrder
}

/** What the service worker asks the windows. Each says whether it is its matter. */
interface ToWindows {
  push: Push
  /** Somebody has tapped a notification: what it opens is in the store. */
  opening: undefined
  /** The same when no answer is awaited, and the app may stay closed: something else may be in the store. */
  'note tapped': undefined
  /** Another build is in force: every window starts again. */
  'another build': undefined
}

/** Lets the worker live until something has ended that the answer does not wait for. */
type Meanwhile = (work: Promise<unknown>) => void

type Hearers<Messages, Answer, More extends unknown[] = []> = {
  readonly [Name in keyof Messages]: (content: Messages[Name], ...more: More) => Answer | Promise<Answer>
}

interface Message<Name> {
  readonly name?: Name
  readonly content?: never
}

/** Waits until there is a worker: a first visit begins without one, and a private window never has one. */
export async function tellWorker<Name extends keyof ToWorker>(
  name: Name,
  content: ToWorker[Name],
): Promise<void> {
  const registration = await globalThis.navigator?.serviceWorker?.ready
  registration?.active?.postMessage({ name, content })
}

/** Far longer than any answer takes: only a worker that was stopped halfway never gives one. */
const patience = 60_000

/** Waits for the answer. Fails with what the worker says if it cannot do it. */
export function askWorker<Name extends keyof ToWorker>(
  worker: ServiceWorker,
  name: Name,
  content: ToWorker[Name],
): Promise<unknown> {
  const { port1, port2 } = new MessageChannel()
  return new Promise((resolve, reject) => {
    const giveUp = after(patience, () => reject(new Error(`The service worker is silent: ${name}`)))
    port1.onmessage = ({ data }) => {
      giveUp()
      port1.close()
      if ('failure' in data) reject(new Error(data.failure))
      else resolve(data.answer)
    }
    worker.postMessage({ name, content }, [port2])
  })
}

/** The worker lives until each message was dealt with. Pages of another build may say what this one doesn't know. */
export function hearPages(
  worker: ServiceWorkerGlobalScope,
  hearers: Hearers<ToWorker, unknown, [Meanwhile]>,
) {
  worker.addEventListener('message', event => {
    const { name, content } = (event.data ?? {}) as Message<keyof ToWorker>
    if (!name || !Object.hasOwn(hearers, name)) return
    const meanwhile: Meanwhile = work => event.waitUntil(work)
    const heard = async () => hearers[name](content!, meanwhile)
    const [port] = event.ports
    if (!port) return meanwhile(heard())
    meanwhile(
      heard().then(
        answer => port.postMessage({ answer }),
        error => port.postMessage({ failure: String(error) }),
      ),
    )
  })
}

/** Tells all windows, also those that another worker has begun with. */
export async function tellWindows(worker: ServiceWorkerGlobalScope, name: keyof ToWindows): Promise<void> {
  for (const window of await worker.clients.matchAll({ type: 'window', includeUncontrolled: true }))
    window.postMessage({ name })
}

/** Returns what ends it. */
export function hearWorker(hearers: Partial<Hearers<ToWindows, boolean>>): () => void {
  const heard = new AbortController()
  globalThis.navigator?.serviceWorker?.addEventListener(
    'message',
    async event => {
      const { name, content } = (event.data ?? {}) as Message<keyof ToWindows>
      if (!name || !Object.hasOwn(hearers, name)) return
      const answer = await hearers[name]!(content!)
      event.ports[0]?.postMessage(answer)
    },
    { signal: heard.signal },
  )
  return () => heard.abort()
}

/** Finds the window whose matter it is. One that sleeps or has just begun to load says nothing. */
export function askWindows<Name extends keyof ToWindows>(
  windows: readonly WindowClient[],
  name: Name,
  content: ToWindows[Name],
  patience: number,
): Promise<WindowClient | undefined> {
  return new Promise(answer => {
    const giveUp = after(patience, () => answer(undefined))
    const end = (window?: WindowClient) => {
      giveUp()
      answer(window)
    }
    let silent = windows.length
    if (silent === 0) end()
    for (const window of windows) {
      const { port1, port2 } = new MessageChannel()
      port1.onmessage = ({ data }) => {
        port1.close()
        if (data === true) end(window)
        else if (--silent === 0) end()
      }
      window.postMessage({ name, content }, [port2])
    }
  })
}
