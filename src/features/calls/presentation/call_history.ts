import { accountList } from '@/core/paging/account_list'
import { controllerProvider } from '@/platform/container/container'
import { callEventsProvider } from '../data/call_events'
import { callsRepositoryProvider } from '../data/calls_repository'
import type { CallInfo } from '../domain/call_info'

/** All calls of the member, the latest first. */
export const callHistoryProvider = controllerProvider('callHistory', ref =>
  accountList<CallInfo>(
    ref,
    { keyOf: ({ id }) => id, fetchPage: ref.watch(callsRepositoryProvider).history },
    callEventsProvider,
  ),
)
