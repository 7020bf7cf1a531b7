import type { CallKind } from './call_record'

/** What the phone shows of a call while Tavo is not in front. */
export interface PhoneCall {
  readonly callId: string
  readonly peerName: string
  readonly peerAvatarUrl?: string
  readonly kind: CallKind
  /** In milliseconds. */
  readonly ringsFor: number
  readonly declineToken: string
}

/** What the member did outside of the app. */
export interface PhoneCallAction {
  readonly callId: string
  readonly kind: 'answer' | 'decline' | 'hangUp' | 'expired' | 'unavailable'
  readonly declineToken?: string
}

/**
 * The phone's part in calls: a notification that rings, and what was pressed there. Also while Tavo was closed: then
 * it waits until somebody takes it.
 */
export interface PhoneCalls {
  /** Whether calls are possible here at all. */
  readonly isSetUp: boolean
  ring(call: PhoneCall): Promise<void>
  /** The app rings by itself. */
  quiet(callId: string): Promise<void>
  /** Nothing of it is left. */
  end(callId: string): Promise<void>
  /** What rings there, also from before the app was opened. */
  ringing(): Promise<readonly { readonly callId: string; readonly declineToken: string }[]>
  /** The call that opened the app, if its "Accept" did; once. */
  takeLaunchAnswer(): Promise<PhoneCallAction | undefined>
  listen(heard: (action: PhoneCallAction) => void): () => void
  readonly notificationsAllowed: boolean
  /** Asks for the permission, or opens what tells how to give it. */
  openNotificationSettings(): Promise<void>
}
