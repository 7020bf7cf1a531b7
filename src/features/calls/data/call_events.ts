/*
 * Turns the call messages of the news line into typed events. The kind tells them apart: an
 * incoming call has its fields spread into the event, whereas accepted and ended ones carry theirs
 * under call.
 */
import { newsEvents } from '@/core/push/news_line'
import { type CallInfo, type IncomingCallInfo, readCallInfo, readIncomingCall } from '../domain/call_info'

export type CallEvent =
  | ({ readonly kind: 'incoming' } & IncomingCallInfo)
  | { readonly kind: 'accepted' | 'ended'; readonly call: CallInfo }

export const callEventsProvider = newsEvents<CallEvent>('callEvents', {
  'call:incoming': json => ({ kind: 'incoming', ...readIncomingCall(json) }),
  'call:accepted': json => ({ kind: 'accepted', call: json.object('call', readCallInfo) }),
  'call:ended': json => ({ kind: 'ended', call: json.object('call', readCallInfo) }),
})
