import type { Background } from '@/core/push/push_handler'
import { type RungCall, RungCalls } from '../data/rung_calls'
import type { PhoneCall } from '../domain/phone_calls'
import { callLabelsFor } from './call_labels'

/** The notifications by which the phone rings, and tells of a call that was missed. */
export class CallNotes {
  readonly #needs: Background
  readonly #calls: RungCalls

  constructor(needs: Background) {
    this.#needs = needs
    this.#calls = new RungCalls(needs.store)
  }

  /** Once for each call, unless the app has rung for it and leaves that to a notification now. */
  ring(call: PhoneCall, recipientId: string, { afterApp = false } = {}) {
    const { callId, kind, declineToken } = call
    return this.#calls.change(callId, async known => {
      if (known && !(afterApp && known.state === 'app')) return known
      const { incoming, buttons } = callLabelsFor(this.#needs.l10n, kind)
      await this.#needs.notifications.showNote({
        about: callId,
        title: call.peerName,
        body: incoming,
        payload: { kind: 'call', recipientId, callId, declineToken },
        buttons,
        isUrgent: true,
        lasts: call.ringsFor,
      })
      return rungCall(call, recipientId, 'notification')
    })
  }

  leaveToApp(call: PhoneCall, recipientId: string) {
    return this.#calls.change(call.callId, async known => {
      await this.#close(call.callId)
      // What was pressed there has not reached the app yet.
      return known && known.state !== 'notification' ? known : rungCall(call, recipientId, 'app')
    })
  }

  end(callId: string, recipientId: string, { isMissed = false } = {}) {
    return this.#calls.change(callId, async known => {
      if (isMissed) {
        const { missed } = callLabelsFor(this.#needs.l10n, known?.kind ?? 'audio')
        await this.#needs.notifications.showNote({
          about: callId,
          title: known?.peerName ?? missed,
          body: known?.peerName === undefined ? '' : missed,
          payload: { kind: 'call_over', recipientId, callId },
        })
      }
      await this.#close(callId)
      // The service may not have heard yet of what was declined here, and say that it rings.
      if (known?.state === 'decline') return known
      return { callId, recipientId, endsAt: Date.now(), ...known, state: 'over' }
    })
  }

  async #close(callId: string) {
    for (const { about, close } of await this.#needs.notifications.shown('call'))
      if (about === callId) close()
  }
}

const rungCall = (
  { callId, peerName, kind, ringsFor }: PhoneCall,
  recipientId: string,
  state: 'notification' | 'app',
): RungCall => ({ callId, recipientId, state, endsAt: Date.now() + ringsFor, peerName, kind })
