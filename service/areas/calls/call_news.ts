/*
 * Turns the events of Calls into realtime messages and pushes. An incoming call is announced to
 * the callee alone; acceptance and end go to both sides, and the callee's pushes are taken back as
 * soon as the ringing is over. The listeners are attached in the constructor, so an instance must
 * exist before the first call is made.
 */
import type { World } from '../../world'
import { NotificationSettings } from '../notifications/settings'
import { Pushes } from '../pushes/pushes'
import { callView } from './call_view'
import { type Call, Calls } from './calls'

/** Tells both sides of a call on all their phones, closed ones too. */
export class CallNews {
  readonly #pushes: Pushes

  constructor(private readonly world: World) {
    this.#pushes = world.part(Pushes)
    const { news } = world.part(Calls)
    news.on('incoming', call => {
      // The token travels beside the view, which leaves it out because the caller gets the view
      // too.
      const { calleeId, declineToken } = call
      world.realtime.emit(calleeId, 'call:incoming', { call: callView(world, call), declineToken })
      this.#ring(call)
    })
    news.on('accepted', call => {
      this.#tellBoth('call:accepted', call)
      this.#stopRinging(call)
    })
    news.on('ended', call => {
      this.#tellBoth('call:ended', call)
      // For an answered call the ringing was already stopped on acceptance.
      if (!call.answeredAt) this.#stopRinging(call)
    })
  }

  #tellBoth(name: string, call: Call) {
    for (const each of [call.callerId, call.calleeId])
      this.world.realtime.emit(each, name, { call: callView(this.world, call) })
  }

  #ring({ id, kind, callerId, calleeId, createdAt, declineToken }: Call) {
    if (!this.world.part(NotificationSettings).isOn(calleeId, 'calls')) return
    const { displayName, avatarUrl } = this.world.members.summary(this.world.members.get(callerId))
    // The alert runs out together with the ringing, so its time counts from createdAt and not from
    // the moment of the push.
    const { ringTimeoutMs } = this.world.config.rules.calls
    this.#pushes.push(calleeId, {
      kind: 'call',
      recipientId: calleeId,
      alertId: crypto.randomUUID(),
      alertExpiresAt: new Date(createdAt + ringTimeoutMs).toISOString(),
      ...{ callId: id, declineToken, callerName: displayName, callKind: kind },
      ...(avatarUrl && { callerAvatarUrl: avatarUrl }),
    })
  }

  #stopRinging({ id, calleeId, status }: Call) {
    const data = { kind: 'call_over', recipientId: calleeId, callId: id, status }
    // Calls sets the status before it emits, so this is ACTIVE after acceptance and DECLINED after
    // a refusal; neither leaves a notice.
    const isMissed = status === 'MISSED' || status === 'CANCELLED'
    this.#pushes.takeBack(calleeId, data, sent => sent.kind === 'call' && sent.callId === id, {
      leavesNotice: isMissed,
    })
  }
}
