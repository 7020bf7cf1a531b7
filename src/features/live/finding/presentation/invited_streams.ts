import { accountValue } from '@/core/values/account_value'
import { LoadedValue } from '@/core/values/loaded_value'
import { accessNewsProvider } from '@/features/people/data/relations'
import { controllerProvider } from '@/platform/container/container'
import { liveNowChangesProvider } from '../../data/live_now_changes'
import { findingRepositoryProvider } from '../data/finding_repository'

/** The private streams on air that the member may watch. */
export const invitedStreamsProvider = controllerProvider('liveInvitations', ref => {
  const live = ref.watch(findingRepositoryProvider)
  const streams = new LoadedValue(live.invitations)
  void streams.showKept(() => live.keptIfNone('live-invitations'))
  return accountValue(ref, streams, liveNowChangesProvider, accessNewsProvider)
})
