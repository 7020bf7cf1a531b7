/*
 * Draws the icon of a call: the direction matters only once it is active or ended, and every other
 * status shows as missed, outgoing calls included.
 */
import { PhoneIncoming, PhoneMissed, PhoneOutgoing } from 'lucide-react'
import type { CallStatus } from '../domain/call_record'

/** Who called, and whether anybody answered. */
export function CallDirection({ status, isOutgoing }: { status: CallStatus; isOutgoing: boolean }) {
  const wasAnswered = status === 'active' || status === 'ended'
  const Icon = !wasAnswered ? PhoneMissed : isOutgoing ? PhoneOutgoing : PhoneIncoming
  return <Icon size={14} aria-hidden="true" />
}
