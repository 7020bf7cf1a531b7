import type { BrowserContext, Page } from '@playwright/test'
import { type Controls, expect } from './tavo'

interface Note {
  readonly title: string
  readonly body: string
  readonly tag: string
  readonly data: unknown
}

/** Runs in pages and in the service worker: keeps notifications in a cache instead of showing them. */
const script = () => {
  const album = () => caches.open('shade')
  const prototype = ServiceWorkerRegistration.prototype as unknown as Record<string, unknown>
  prototype.showNotification = async (title: string, { tag, ...rest }: Omit<Note, 'title'>) => {
    await (await album()).put(`/${encodeURIComponent(tag)}`, Response.json({ title, tag, ...rest }))
  }
  prototype.getNotifications = async () => {
    const cache = await album()
    const all = await Promise.all((await cache.keys()).map(async key => (await cache.match(key))?.json()))
    const close = (tag: string) => () => void cache.delete(`/${encodeURIComponent(tag)}`)
    return all.flatMap(each => (each ? { ...each, close: close(each.tag) } : []))
  }
  if ('Notification' in self) Object.defineProperty(Notification, 'permission', { value: 'granted' })
}

/** The notifications of a phone. Playwright's headless browser shows none, so they lie where a journey can tap them. */
export class FakeShade {
  private constructor(private readonly context: BrowserContext) {}

  /** Must be called before the first page is opened. */
  static async of(context: BrowserContext) {
    await context.addInitScript(script)
    // The worker is changed on its way, so its pages need this permission to reach the service on this machine.
    await context.grantPermissions(['local-network-access'])
    await context.route('**/service_worker.js', async route => {
      const answer = await route.fetch()
      await route.fulfill({ response: answer, body: `(${script})();${await answer.text()}` })
    })
    return new FakeShade(context)
  }

  /** The title and text of each notification that stands there. */
  readonly notes = async () =>
    (await this.#ask(readNotes, undefined)).map(({ title, body }) => `${title}: ${body}`).sort()

  /** The journey itself must bring the app to the front, or start it: no browser lets a made-up tap do that. */
  tap = (title: string, action = '') =>
    this.#ask(
      async ({ title, action }) => {
        const { registration } = self as unknown as ServiceWorkerGlobalScope
        const notification = (await registration.getNotifications()).find(each => each.title === title)
        const waitUntil = () => {}
        dispatchEvent(Object.assign(new Event('notificationclick'), { notification, action, waitUntil }))
      },
      { title, action },
    )

  /** Brings a push to the service worker, as a push server would. */
  push = (data: object) =>
    this.#ask(async data => {
      const work: Promise<unknown>[] = []
      const waitUntil = (each: Promise<unknown>) => work.push(each)
      dispatchEvent(Object.assign(new Event('push'), { data: { json: () => data }, waitUntil }))
      await Promise.all(work)
    }, data)

  /** The browser stops the worker at will and starts it anew: then the same is asked again. */
  async #ask<A, R>(run: (about: A) => Promise<R>, about: A): Promise<R> {
    for (;;)
      try {
        const worker = this.context.serviceWorkers()[0] ?? (await this.context.waitForEvent('serviceworker'))
        return await worker.evaluate(run as never, about)
      } catch (error) {
        if (!String(error).includes('Service worker restarted')) throw error
      }
  }
}

const readNotes = async () => {
  const { registration } = self as unknown as ServiceWorkerGlobalScope
  return (await registration.getNotifications()).map(({ title, body }) => ({ title, body }))
}

/** Waits until pushes reach whoever is signed in there. The app sees to that itself, a while after its start. */
export async function hearsPushes(page: Page, controls: Controls) {
  await page.evaluate(async () => {
    await navigator.serviceWorker.register('/service_worker.js', { type: 'module', updateViaCache: 'none' })
  })
  // A busy machine takes its time to copy the app.
  await expect.poll(() => controls.requests('/v1/push/token'), { timeout: 90_000 }).not.toEqual([])
}

/** The member puts the app away, or takes it out again. */
export const see = (page: Page, state: 'hidden' | 'visible') =>
  page.evaluate(state => {
    Object.defineProperty(document, 'visibilityState', { value: state, configurable: true })
    document.dispatchEvent(new Event('visibilitychange'))
  }, state)
