import { provider } from '@/platform/container/container'
import { Events } from '../events'
import type { Reader } from '../json'
import { type RealtimeEvent, realtimeClientProvider } from '../realtime/realtime_client'
import { realtimeEvents } from '../realtime/realtime_events'

/** So many events wait, the latest ones: a file that never comes must not fill the memory. */
const most = 500

/**
 * The service's events for the code that announces news. That is loaded after the first screen, and events until then
 * wait for it. All listeners that begin in one go hear them together, in their order.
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

/** A duty: the line must hear events from the first moment on. */
export const newsLineProvider = provider('newsLine', ref => {
  const line = new NewsLine()
  ref.onDispose(ref.watch(realtimeClientProvider).events.listen(event => line.tell(event)))
  return line
})

/** As `realtimeEvents`, but with the events of the first moments. */
export const newsEvents = <E>(name: string, readers: Readonly<Record<string, Reader<E>>>) =>
  realtimeEvents(name, readers, newsLineProvider)
