import { accountValue } from '@/core/values/account_value'
import { LoadedValue } from '@/core/values/loaded_value'
import { accessNewsProvider } from '@/features/people/data/relations'
import { controllerProvider } from '@/platform/container/container'
import {
  type LiveNowChange,
  liveNowChangesProvider,
  streamEndsProvider,
  without,
} from '../../data/live_now_changes'
import { liveLimitsProvider } from '../../domain/live_limits'
import type { LiveStream } from '../../domain/live_stream'
import { keepFresh } from '../../presentation/keep_fresh'
import { findingRepositoryProvider } from '../data/finding_repository'

/** Streams that stay keep their places, and new ones come last: no card moves away under a finger. */
const inPlace =
  (change: LiveNowChange): LiveNowChange =>
  before => {
    const now = change(before)
    const find = (id: string) => now.find(each => each.id === id)
    const kept = before.flatMap(({ id }) => find(id) ?? [])
    return [...kept, ...now.filter(each => !kept.includes(each))]
  }

/** The streams to choose from. While somebody looks at them, they are as fresh as their pictures. */
export const liveDiscoverProvider = controllerProvider('liveDiscover', ref => {
  const { discover } = ref.watch(findingRepositoryProvider)
  const { intervalMs } = ref.watch(liveLimitsProvider).preview
  const streams = new LoadedValue<readonly LiveStream[]>(discover)
  keepFresh(ref, streams, intervalMs)
  ref.onDispose(ref.watch(liveNowChangesProvider).listen(change => streams.update(inPlace(change))))
  ref.onDispose(ref.watch(streamEndsProvider).listen(id => streams.update(without(id))))
  return accountValue(ref, streams, accessNewsProvider)
})
