import { type Provider, provider } from '@/platform/container/container'
import { reporter } from '../errors/reporter'
import { Events } from '../events'
import { Json, type Reader } from '../json'
import { UnknownApiValue } from '../network/api_enum'
import { type RealtimeEvent, realtimeClientProvider } from './realtime_client'

/** Where events come from. Who listens names those that they read. */
interface Line {
  listen(hear: (event: RealtimeEvent) => void, names: readonly string[]): () => void
}

const lineProvider = provider('line', ref => ref.watch(realtimeClientProvider).events)

/**
 * The events of one feature: it names those that it owns, and how to read them. Others are not for it, and one
 * that does not read is reported and left out.
 *
 *     export const chatEventsProvider = realtimeEvents<ChatEvent>('chatEvents', {
 *       'chat:typing': json => ({ kind: 'typing', userId: json.text('userId') }),
 *     })
 *
 *     // where they are needed; a new session brings a new source
 *     ref.onDispose(ref.watch(chatEventsProvider).listen(event => chat.hear(event)))
 */
export function realtimeEvents<E>(
  name: string,
  readers: Readonly<Record<string, Reader<E>>>,
  line: Provider<Line> = lineProvider,
): Provider<Events<E>> {
  const readerOf = new Map(Object.entries(readers))
  return provider(name, ref => {
    const events = new Events<E>()
    const stop = ref.watch(line).listen(({ name, payload }) => {
      const read = readerOf.get(name)
      if (!read) return
      let event: E
      try {
        event = read(Json.of(payload, name))
      } catch (error) {
        if (error instanceof UnknownApiValue) reporter.recordMessage(`event left out: ${error.message}`)
        else reporter.reportError(error, 'reading an event')
        return
      }
      events.tell(event)
    }, Object.keys(readers))
    ref.onDispose(stop)
    return events
  })
}
