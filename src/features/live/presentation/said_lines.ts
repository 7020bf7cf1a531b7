import { sessionUserIdProvider } from '@/core/auth/session'
import { ownOutboxProvider, ownParcelsProvider } from '@/core/outbox/own_outbox'
import { LoadedValue } from '@/core/values/loaded_value'
import { controllerFamily, family } from '@/platform/container/container'
import { liveEventsProvider } from '../data/live_events'
import { liveRepositoryProvider } from '../data/live_repository'
import { ownLines } from '../domain/live_line'
import { type SaidLines, withLine, withoutLine, withPage } from '../domain/said_lines'
import type { LiveChatMessage } from '../domain/stream_details'
import { liveRoomProvider } from './live_room'
import { streamValue } from './stream_value'

/** What the service knows to be said in a stream that is open. */
export const saidLinesProvider = controllerFamily('saidLines', (ref, streamId: string) => {
  const memberId = ref.watch(sessionUserIdProvider)
  const repository = ref.watch(liveRepositoryProvider)
  // Read only in the audience: what is said before the member is there would be neither in the answer nor heard.
  const chatAfter = ref.watch(liveRoomProvider(streamId), ({ value }) =>
    value?.ended === false ? value.chatAfter : undefined,
  )
  const isNews = ({ id }: LiveChatMessage) => chatAfter !== undefined && id > chatAfter
  const said: LoadedValue<SaidLines> = new LoadedValue(async () => {
    const { items } = await repository.chat(streamId, chatAfter ?? '')
    return withPage(said.state.value ?? [], items.filter(isNews))
  })
  /** The member's own line is on the screen already, and its answer, not this event, puts the sent one there. */
  const isWaiting = ({ author, text }: LiveChatMessage) =>
    author.id === memberId &&
    ownLines(ref.read(ownParcelsProvider) ?? [], streamId).some(
      ({ content, failure }) => !failure && content.text === text,
    )
  /** Deleted lines: the answer to the member's own may come after its deletion, and must not bring it back. */
  const deleted = new Set<string>()
  const hear = (line: LiveChatMessage) => {
    if (isNews(line) && !deleted.has(line.id)) said.update(lines => withLine(lines, line))
  }
  ref.onDispose(
    ref.watch(liveEventsProvider).listen(event => {
      if (event.streamId !== streamId) return
      if (event.kind === 'chat' && !isWaiting(event.message)) hear(event.message)
      if (event.kind !== 'chatDeleted') return
      deleted.add(event.messageId)
      said.update(lines => withoutLine(lines, event.messageId))
    }),
  )
  const { delivered, notRecalled } = ref.watch(ownOutboxProvider)
  ref.onDispose(
    delivered.listen(({ parcel, outcome }) => {
      if (ownLines([parcel], streamId).length > 0) hear(outcome as LiveChatMessage)
    }),
  )
  // The line is still there for all others.
  ref.onDispose(
    notRecalled.listen(parcel => {
      if (ownLines([parcel], streamId).length > 0) said.upkeep.mayHaveChanged()
    }),
  )
  return chatAfter === undefined ? said : streamValue(ref, streamId, said)
})

/**
 * By the id of each refused line of the member: the last line that was there when it was refused. No clock tells this,
 * for a line may have waited long to be sent.
 */
export const refusedPlacesProvider = family('refusedPlaces', (_, __: string) => new Map<string, string>())

/** A duty: what is said while the chat is hidden, or the stream in the small window, stands there when it is back. */
export const chatHeardProvider = family('chatHeard', (ref, streamId: string | undefined) => {
  if (streamId === undefined) return
  ref.watch(saidLinesProvider(streamId).controller)
  ref.watch(refusedPlacesProvider(streamId))
})
