import { sessionUserIdProvider } from '@/core/auth/session'
import { Events } from '@/core/events'
import { accountList } from '@/core/paging/account_list'
import type { PagedSource } from '@/core/paging/paged_controller'
import { realtimeEvents } from '@/core/realtime/realtime_events'
import { accessNewsProvider } from '@/features/people/data/relations'
import { controllerProvider, provider } from '@/platform/container/container'
import { type LiveStream, readLiveStream } from '../../domain/live_stream'
import { findingRepositoryProvider } from '../data/finding_repository'

export type LiveNowChange = (streams: readonly LiveStream[]) => readonly LiveStream[]

export const without =
  (id: string): LiveNowChange =>
  streams =>
    streams.filter(each => each.id !== id)

/** The ids of streams that are over for somebody who has opened them, whatever way they have heard of it. */
export const streamEndsProvider = provider('streamEnds', () => new Events<string>(), { keepAlive: true })

/** Each event as the change that it makes to a list of streams on air. */
export const liveNowChangesProvider = realtimeEvents<LiveNowChange>('liveNowChanges', {
  'live:started': json => {
    const stream = json.object('stream', readLiveStream)
    return streams => [stream, ...without(stream.id)(streams)]
  },
  'live:ended': json => without(json.text('streamId')),
  'live:banned': json => without(json.text('streamId')),
})

/** The streams on air, without the member's own. They come whole: nobody can swipe through an endless row. */
export const liveNowProvider = controllerProvider('liveNow', ref => {
  const { onAir } = ref.watch(findingRepositoryProvider)
  const memberId = ref.watch(sessionUserIdProvider)
  const ofOthers: LiveNowChange = streams => streams.filter(each => each.host.id !== memberId)

  const source: PagedSource<LiveStream> = {
    keyOf: stream => stream.id,
    fetchPage: async () => ({ items: ofOthers(await onAir()) }),
  }
  const list = accountList(ref, source, accessNewsProvider)
  ref.onDispose(
    ref.watch(liveNowChangesProvider).listen(change => list.update(streams => ofOthers(change(streams)))),
  )
  ref.onDispose(ref.watch(streamEndsProvider).listen(id => list.update(without(id))))
  return list
})
