import type { Json, JsonObject } from '@/core/json'
import { apiName } from '@/core/network/api_enum'
import { path } from '@/core/network/api_path'
import { type Alert, readAlert } from '@/core/push/announcements'
import type { Background, PushKind, PushStore } from '@/core/push/push_kind'
import { callLocation, callsLocation } from '../calls_locations'
import { RungCalls } from '../data/rung_calls'
import { callKinds, callStatuses, isMissedCall } from '../domain/call_record'
import type { PhoneCall } from '../domain/phone_calls'
import { CallNotes } from './call_notes'

/** In milliseconds: what an app may need to start. */
const patience = 60_000
/** In milliseconds: no call rings as long. */
const tooLong = 120_000

/**
 * How long a call still rings. Only the open app learns by how much the phone's clock is off, and that may have been set
 * right since: then the clock itself is right.
 */
function timeLeft({ expiresAt }: Alert, { clock }: Background): number {
  const [left, byThePhone] = [clock.now(), Date.now()].map(now => expiresAt.getTime() - now) as [
    number,
    number,
  ]
  const isPossible = (time: number) => time > 0 && time < tooLong
  return !isPossible(left) && isPossible(byThePhone) ? byThePhone : left
}

/**
 * The app leaves a call to the phone's notifications. It tells the service worker as a push would: a page that is being
 * closed shows none any more.
 */
export const pushOfLeftCall = ({ peerName, kind, ...call }: PhoneCall, recipientId: string): JsonObject => ({
  ...call,
  kind: 'call',
  recipientId,
  callerName: peerName,
  callKind: apiName(kind),
  leftAt: Date.now(),
})

export const callPushes = {
  kind: 'call',
  inFront: 'app',
  async showInBackground(push, background) {
    const call = {
      callId: push.text('callId'),
      peerName: push.text('callerName'),
      kind: push.enum('callKind', callKinds),
      ringsFor: push.optional.number('ringsFor') ?? timeLeft(readAlert(push), background),
      declineToken: push.text('declineToken'),
    }
    // Only the app says when it has left.
    const leftAt = push.optional.number('leftAt')
    await new CallNotes(background).ring(call, push.text('recipientId'), leftAt)
  },
  locationFor: () => callLocation(),
  buttons: {
    async answer(payload, { store }) {
      await press(payload, 'answer', store)
      return callLocation()
    },
    async decline(payload, { post, store }) {
      const declineToken = payload.text('declineToken')
      // The other one waits: whatever the phone does about it comes second.
      const declined = post(path`/calls/${payload.text('callId')}/decline`, { declineToken })
      await press(payload, 'decline', store)
      await declined
      return undefined
    },
  },
} as const satisfies PushKind

export const callOverPushes = {
  kind: 'call_over',
  inFront: 'app',
  async showInBackground(push, background) {
    const isMissed = isMissedCall({ status: push.enum('status', callStatuses) }, false)
    await new CallNotes(background).end(push.text('callId'), push.text('recipientId'), { isMissed })
  },
  locationFor: () => callsLocation(),
} as const satisfies PushKind

const press = (payload: Json, state: 'answer' | 'decline', store: PushStore) =>
  new RungCalls(store).change(payload.text('callId'), known => ({
    ...known,
    callId: payload.text('callId'),
    recipientId: payload.text('recipientId'),
    state,
    endsAt: Math.max(known?.endsAt ?? 0, Date.now() + patience),
  }))
