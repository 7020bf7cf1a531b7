import type { UserFacingError } from '@/core/errors/user_facing_error'
import type { UserSummary } from '@/features/people/domain/user_summary'
import type { CallInfo } from './call_info'
import type { CallMedia } from './call_media'
import type { CallKind, CallStatus } from './call_record'

/** What there is to know of the member's call at this moment; there is at most one. */
export type CallSession =
  { readonly phase: 'idle' } | CallDialing | CallIncoming | CallAnswering | CallActive | CallFinished

export interface CallDialing {
  readonly phase: 'dialing'
  readonly peer: UserSummary
  readonly kind: CallKind
  /** None until the service knows of it. */
  readonly call?: CallInfo
  readonly micOn: boolean
}

export interface CallIncoming {
  readonly phase: 'incoming'
  readonly call: CallInfo
  /** Nobody, when their account is gone. */
  readonly peer?: UserSummary
  readonly declineToken: string
}

export interface CallAnswering {
  readonly phase: 'answering'
  /** None while only its id is known: it was accepted outside of the app. */
  readonly call?: CallInfo
  readonly peer?: UserSummary
  readonly micOn: boolean
}

export interface CallActive {
  readonly phase: 'active'
  readonly call: CallInfo
  readonly peer?: UserSummary
  readonly media: CallMedia
  readonly line: 'calling' | 'connecting' | 'connected' | 'reconnecting'
  /** The other one has left the room. If they have hung up, the end of the call follows in a moment. */
  readonly isAlone: boolean
  readonly micOn: boolean
  readonly cameraOn: boolean
  /** Since when both talk. */
  readonly connectedAt?: Date
}

/** A call that is over. It stays on the screen for a moment. */
export interface CallFinished {
  readonly phase: 'finished'
  readonly call?: CallInfo
  readonly peer?: UserSummary
  readonly outcome: CallEnd | UserFacingError
}

export type CallEnd =
  'cancelled' | 'ended' | 'declined' | 'noAnswer' | 'missed' | 'couldNotConnect' | 'connectionLost'

export const callEndOf = (status: CallStatus): CallEnd =>
  status === 'missed' ? 'noAnswer' : status === 'declined' || status === 'cancelled' ? status : 'ended'

/** The same for who was called: to them, a call that was cancelled is a missed one. */
export const incomingCallEndOf = (status: CallStatus): CallEnd =>
  status === 'cancelled' || status === 'missed' ? 'missed' : callEndOf(status)
