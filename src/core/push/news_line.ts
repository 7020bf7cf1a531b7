import { provider } from '@/platform/container/container'
import { Events } from '../events'
import type { Reader } from '../json'
import { type RealtimeEvent, realtimeClientProvider } from '../realtime/realtime_client'
import { realtimeEvents } from '../realtime/realtime_events'

/** Only the latest count: a file that never comes must not fill the memory. */
const most = 500

/**
 * The service's events for whoever announces news. They are loaded after the first screen: what happens until then
 * waits for them. All who begin in one go hear it together, in its order.
 */
export class NewsLine extends Events<RealtimeEvent> {
  #missed: RealtimeEvent[] | undefined = []

  override listen(hear: (event: RealtimeEvent) => void) {
    queueMicrotask(() => {
      const missed = this.#missed ?? []
      this.#missed = undefined
      for (const event of missed) super.tell(event)
    })
    return super.listen(hear)
  }

  override tell(event: RealtimeEvent) {
    if (!this.#missed) return super.tell(event)
    this.#missed.push(event)
    if (this.#missed.length > most) this.#missed.shift()
  }
}

/** A duty: it hears from the first moment on. */
export const newsLineProvider = provider('newsLine', ref => {
  const line = new NewsLine()
  ref.onDispose(ref.watch(realtimeClientProvider).events.listen(event => line.tell(event)))
  return line
})

/** As `realtimeEvents`, with those of the first moments. */
export const newsEvents = <E>(name: string, readers: Readonly<Record<string, Reader<E>>>) =>
  realtimeEvents(name, readers, newsLineProvider)
