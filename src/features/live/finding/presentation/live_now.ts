import { sessionUserIdProvider } from '@/core/auth/session'
import { accountList } from '@/core/paging/account_list'
import type { PagedSource } from '@/core/paging/paged_controller'
import { accessNewsProvider } from '@/features/people/data/relations'
import { controllerProvider } from '@/platform/container/container'
import {
  type LiveNowChange,
  liveNowChangesProvider,
  streamEndsProvider,
  without,
} from '../../data/live_now_changes'
import type { LiveStream } from '../../domain/live_stream'
import { findingRepositoryProvider } from '../data/finding_repository'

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
