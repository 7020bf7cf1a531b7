import type { CallKind } from './call_record'

/** A call that rings for the member, as the phone's notifications tell of it. */
export interface PhoneCall {
  readonly callId: string
  readonly peerName: string
  readonly kind: CallKind
  /** In milliseconds from now. */
  readonly ringsFor: number
  readonly declineToken: string
}

/** What the member has pressed on a notification. `look`: they have come to the app while it rang. */
export interface PhoneCallAction {
  readonly callId: string
  readonly kind: 'answer' | 'decline' | 'look'
}

/**
 * The phone's part in calls: a notification that rings while Tavo is not in front, and what was pressed there. The
 * phone rings once for each call, however many ways report it.
 */
export interface PhoneCalls {
  /** Whether calls are possible here at all. */
  readonly isSetUp: boolean
  /**
   * A notification takes over from the app that has rung. For a call that comes while the app is not in front a push
   * does, for the service knows whether the member wants to hear of it.
   */
  ring(call: PhoneCall): Promise<void>
  /** The app takes over, and rings by itself. */
  quiet(call: PhoneCall): Promise<void>
  /** The call rings nowhere any more, even if a late push reports it once more. */
  end(callId: string): Promise<void>
  /** Hears what is pressed on notifications. */
  listen(heard: (action: PhoneCallAction) => void): () => void
  /**
   * Settles when the listeners know what was pressed before they were there. An answer is forgotten then; a refusal not
   * before the call would have stopped ringing, for the service may not know of it yet.
   */
  look(): Promise<void>
}
