import { sessionUserIdProvider } from '@/core/auth/session'
import { countedTexts } from '@/core/l10n/counted_texts'
import { isMissing } from '@/core/network/api_exception'
import { path } from '@/core/network/api_path'
import { serviceClockProvider } from '@/core/network/service_clock'
import { courierBy, mayBeMadeOf } from '@/core/outbox/courier_by'
import { HalfWritten } from '@/core/outbox/half_written'
import { ownOutboxProvider, ownParcelsProvider } from '@/core/outbox/own_outbox'
import type { Parcel, ParcelKind, Recall } from '@/core/outbox/parcel'
import { accountApiClientProvider } from '@/core/providers'
import { localStoreProvider } from '@/core/storage/account_stores'
import type { LocalStore } from '@/core/storage/local_store'
import type { UserSummary } from '@/features/people/domain/user_summary'
import { myAccountProvider } from '@/features/people/presentation/my_account'
import { controllerFamily, family, provider } from '@/platform/container/container'
import { liveEventsProvider } from '../../data/live_events'
import { liveRepositoryProvider } from '../../data/live_repository'
import { type LiveLine, liveLineKind, ownLines, type ShownLiveMessage } from '../../domain/live_line'
import { type LiveChatMessage, readLiveChatMessage } from '../../domain/stream_details'
import { newStreamLocation, streamLocation } from '../../live_locations'
import { liveStreamProvider, saysBanned, saysStreamEnded } from '../../presentation/live_room'
import { refusedPlacesProvider, saidLinesProvider } from '../../presentation/said_lines'

/** What is being written in a stream. The phone has one note for all streams: most are soon over. */
const streamWords = (name: string, place: string) =>
  controllerFamily(name, (ref, streamId: string) => {
    const store = ref.watch(localStoreProvider)
    const note: Pick<LocalStore, 'note' | 'noted'> = {
      note: (place, words) => store.note(place, words && { ...words, streamId }),
      noted(place) {
        const noted = store.noted(place)
        return noted?.streamId === streamId ? noted : undefined
      },
    }
    return new HalfWritten(note, place)
  })

/** What is being written in the chat of a stream. */
export const liveWordsProvider = streamWords('liveWords', 'live')

/** What is being written on the picture of a stream. By `streamId` for new words, by `streamId/layerId` for others. */
export const canvasWordsProvider = streamWords('canvasWords', 'live-canvas')

/** Whether the stream is over, for all or for the member alone. */
const isOver = (error: unknown) => saysStreamEnded(error) || saysBanned(error) || isMissing(error)

export const liveLineParcels: ParcelKind<LiveLine, LiveChatMessage> = {
  name: liveLineKind,
  counted: { en: countedTexts.en.messages, ru: countedTexts.ru.messages },
  read: json => ({
    streamId: json.text('streamId'),
    text: json.text('text'),
    isHost: json.boolean('isHost'),
  }),
  write: line => ({ ...line }),
  lineOf: ({ streamId }) => `live ${streamId}`,
  courier: courierBy((api, { id: idempotencyKey, content: { streamId, text } }) =>
    api.send('POST', path`/live/${streamId}/chat`, {
      body: { text },
      idempotencyKey,
      read: readLiveChatMessage,
    }),
  ),
  idOf: ({ id }) => id,
  recall: family('liveLineRecall', (ref, userId: string): Recall<LiveLine, LiveChatMessage> => {
    const api = ref.watch(accountApiClientProvider(userId))
    const clock = ref.watch(serviceClockProvider)
    return async (parcel, made) => {
      const { streamId, text } = parcel.content
      const chat = path`/live/${streamId}/chat`
      const isMeant = (each: LiveChatMessage) =>
        each.author.id === userId && each.text === text && mayBeMadeOf(parcel, each, clock)
      try {
        const line = made ?? (await api.getPage(chat, readLiveChatMessage)).items.find(isMeant)
        // Who keeps no order in the stream is refused this, and told so.
        if (line) await api.send('DELETE', path`/live/${streamId}/chat/${line.id}`)
        return line
      } catch (error) {
        if (isOver(error)) return undefined
        throw error
      }
    }
  }),
  // In milliseconds. Later, the talk has moved on, and the line would make no sense.
  freshFor: 2 * 60_000,
  end: provider('liveLinesRefused', () => ({
    refused({ content: { streamId, isHost }, failure }) {
      if (isOver(failure)) return {}
      return { location: isHost ? newStreamLocation() : streamLocation(streamId), stays: true }
    },
  })),
}

/** The chat of a stream, the oldest line first, with those of the member that are still to be sent. */
export const liveChatProvider = family('liveChat', (ref, streamId: string): readonly ShownLiveMessage[] => {
  const sent = ref.watch(saidLinesProvider(streamId)).value ?? []
  const { value: author } = ref.watch(myAccountProvider)
  if (!author) return sent
  const lines = ref.watch(ownParcelsProvider, parcels => ownLines(parcels ?? [], streamId))
  const shown: ShownLiveMessage[] = [...sent]
  const places = ref.watch(refusedPlacesProvider(streamId))
  for (const { id, sentAt: createdAt, content, failure } of lines) {
    const delivery = failure ? 'failed' : 'sending'
    if (!failure) places.delete(id)
    else if (!places.has(id)) places.set(id, sent.at(-1)?.id ?? '')
    // What was refused keeps its place, or it would cover all that is said later.
    const place = places.get(id)
    const next = shown.findIndex(each => !each.delivery && place !== undefined && each.id > place)
    const line = { id, streamId, author, text: content.text, createdAt, delivery } as const
    shown.splice(next < 0 ? shown.length : next, 0, line)
  }
  return shown
})

/** Who can be mentioned in the chat: those who spoke last come first. */
export const liveMentionUsersProvider = family('liveMentionUsers', (ref, streamId: string) => {
  const stream = ref.watch(liveStreamProvider(streamId))
  const { value: said = [] } = ref.watch(saidLinesProvider(streamId))
  const { value: me } = ref.watch(myAccountProvider)
  if (!stream) return []
  const { host, guests } = stream
  const authors = said.map(each => each.author).reverse()
  const people = new Map<string, UserSummary>()
  for (const each of [...authors, host, ...guests, ...(me ? [me] : [])])
    if (each.username && !people.has(each.id)) people.set(each.id, each)
  return [...people.values()]
})

/** A duty: a refused line ends with its stream. Nobody can say it any more. */
export const refusedLinesProvider = provider('refusedLines', ref => {
  const refused = ref.watch(ownParcelsProvider, parcels =>
    (parcels ?? []).filter((each): each is Parcel<LiveLine> => each.kind === liveLineKind && !!each.failure),
  )
  if (refused.length === 0) return
  const service = ref.watch(liveRepositoryProvider)
  const outbox = ref.watch(ownOutboxProvider)
  const dropOf = (streamId: string) => {
    for (const { id, content } of refused) if (content.streamId === streamId) void outbox.drop(id)
  }
  ref.onDispose(
    ref
      .watch(liveEventsProvider)
      .listen(({ kind, streamId }) => (kind === 'ended' || kind === 'banned') && dropOf(streamId)),
  )
  // The streams may have ended while the app was closed.
  for (const streamId of new Set(refused.map(each => each.content.streamId)))
    service.details(streamId).then(
      ({ stream }) => stream.status === 'ended' && dropOf(streamId),
      error => isOver(error) && dropOf(streamId),
    )
})

/** What the member does with lines of their own. */
export const liveLinesProvider = provider('liveLines', ref => ({
  say(streamId: string, text: string) {
    const hostId = ref.read(liveStreamProvider(streamId))?.host.id
    const isHost = hostId !== undefined && hostId === ref.read(sessionUserIdProvider)
    return ref.read(ownOutboxProvider).add(liveLineParcels, { streamId, text, isHost })
  },
  sendAgain: (id: string) => ref.read(ownOutboxProvider).retry(id),
  discard: (id: string) => ref.read(ownOutboxProvider).withdraw(id),
}))
