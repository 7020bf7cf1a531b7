import { FormatError, type Json, present } from '@/core/json'
import { readUserSummary, type UserSummary } from '@/features/people/domain/user_summary'
import { type CallKind, type CallStatus, callKinds, callStatuses } from './call_record'

/** A call as the service knows it. */
export interface CallInfo {
  readonly id: string
  readonly conversationId: string
  readonly kind: CallKind
  readonly status: CallStatus
  readonly createdAt: Date
  /** Nobody, when their account is gone. */
  readonly caller?: UserSummary
  readonly callee?: UserSummary
  readonly answeredAt?: Date
  readonly endedAt?: Date
}

export const readCallInfo = (json: Json): CallInfo =>
  present({
    id: json.text('id'),
    conversationId: json.text('conversationId'),
    kind: json.enum('kind', callKinds),
    status: json.enum('status', callStatuses),
    createdAt: json.time('createdAt'),
    caller: readParty(json, 'caller'),
    callee: readParty(json, 'callee'),
    answeredAt: json.optional.time('answeredAt'),
    endedAt: json.optional.time('endedAt'),
  })

/** Null says that the account is gone. A missing field is an error. */
function readParty(json: Json, key: 'caller' | 'callee') {
  if (!json.keys.includes(key)) throw new FormatError(`Missing call ${key}`)
  return json.optional.object(key, readUserSummary)
}

/** The other one in a call of the member. */
export const peerOf = ({ caller, callee }: Pick<CallInfo, 'caller' | 'callee'>, memberId: string) =>
  caller?.id === memberId ? callee : caller

/** A call that rings for the member. Whoever holds the token may decline it, also without being signed in. */
export interface IncomingCallInfo {
  readonly call: CallInfo
  readonly declineToken: string
}

export const readIncomingCall = (json: Json): IncomingCallInfo => ({
  call: json.object('call', readCallInfo),
  declineToken: json.text('declineToken'),
})
