/*
 * Holds the replacement text for one message and reads it from JSON; wrapped in a `Parcel`, it
 * takes the same form as an outgoing message.
 */
import type { Json } from '@/core/json'
import type { Parcel } from '@/core/outbox/parcel'

/** What a message is to say instead. */
export interface Correction {
  readonly conversationId: string
  readonly messageId: string
  readonly text: string
}

export type OutgoingCorrection = Parcel<Correction>

export const readCorrection = (json: Json): Correction => ({
  conversationId: json.text('conversationId'),
  messageId: json.text('messageId'),
  text: json.text('text'),
})
