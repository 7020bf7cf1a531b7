import type { BrowserContext, Page } from '@playwright/test'
import { type Controls, expect } from './tavo'

interface Note {
  readonly title: string
  readonly body: string
  readonly tag: string
  readonly data: unknown
}

/** Runs in pages and in the service worker. */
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

/** The small shell shows no notifications: here they lie where a journey can look at them and tap them. */
export class FakeShade {
  private constructor(private readonly context: BrowserContext) {}

  /** Before the first page. */
  static async of(context: BrowserContext) {
    await context.addInitScript(script)
    // What a changed worker answers comes from nowhere: its pages may open no line to this machine without it.
    await context.grantPermissions(['local-network-access'])
    await context.route('**/service_worker.js', async route => {
      const answer = await route.fetch()
      await route.fulfill({ response: answer, body: `(${script})();${await answer.text()}` })
    })
    return new FakeShade(context)
  }

  /** What stands there: title and body. */
  readonly notes = async () =>
    (await this.#ask(readNotes, undefined)).map(({ title, body }) => `${title}: ${body}`).sort()

  /** The app must come to the front by itself, or be started: no browser lets a made-up tap do that. */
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

  /** As a push server would. */
  push = (data: object) =>
    this.#ask(async data => {
      const work: Promise<unknown>[] = []
      const waitUntil = (each: Promise<unknown>) => work.push(each)
      dispatchEvent(Object.assign(new Event('push'), { data: { json: () => data }, waitUntil }))
      await Promise.all(work)
    }, data)

  /** The browser stops the worker at will, and starts it anew. */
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

/** Until pushes reach whoever is signed in there. The app sees to that itself, once the first screen has had the line. */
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
