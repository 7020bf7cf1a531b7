import { provider } from '@/platform/container/container'
import { Events } from '../events'
import type { Reader } from '../json'
import { type RealtimeEvent, realtimeClientProvider } from '../realtime/realtime_client'
import { realtimeEvents } from '../realtime/realtime_events'

/** So many events wait, the latest ones: a file that never comes must not fill the memory. */
const most = 500

/**
 * The service's events for the code that announces news. That is loaded after the first screen, and each event waits for
 * whoever reads its kind: a chat that is opened sooner hears of calls, and leaves the rest to the others. All listeners
 * that begin in one go hear together what they have missed, in its order.
 */
export class NewsLine extends Events<RealtimeEvent> {
  #missed: RealtimeEvent[] = []
  /** The names of events that somebody reads, and of those for which somebody has just begun to listen. */
  readonly #read = new Set<string>()
  readonly #begun = new Set<string>()

  override listen(hear: (event: RealtimeEvent) => void, names: readonly string[] = []) {
    for (const name of names) this.#begun.add(name)
    queueMicrotask(() => this.#catchUp())
    return super.listen(hear)
  }

  override tell(event: RealtimeEvent) {
    if (this.#read.has(event.name)) return super.tell(event)
    this.#missed.push(event)
    if (this.#missed.length > most) this.#missed.shift()
  }

  #catchUp() {
    const due = this.#missed.filter(({ name }) => this.#begun.has(name))
    this.#missed = this.#missed.filter(({ name }) => !this.#begun.has(name))
    for (const name of this.#begun) this.#read.add(name)
    this.#begun.clear()
    for (const event of due) super.tell(event)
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
