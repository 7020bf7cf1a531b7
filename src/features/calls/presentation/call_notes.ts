import { reporter } from '@/core/errors/reporter'
import type { Background } from '@/core/push/push_kind'
import { wait } from '@/platform/time/timers'
import { type RungCall, RungCalls } from '../data/rung_calls'
import type { PhoneCall } from '../domain/phone_calls'
import { callLabelsFor } from './call_labels'

/** In milliseconds, between two sounds of a call that rings. */
const pause = 5_000

type Needs = Pick<Background, 'notifications' | 'l10n' | 'store'>

/** The notifications by which the phone rings, and tells of a call that was missed. */
export class CallNotes {
  readonly #needs: Needs
  readonly #calls: RungCalls

  constructor(needs: Needs) {
    this.#needs = needs
    this.#calls = new RungCalls(needs.store)
  }

  /** Once for each call, and again when the app leaves it to a notification: `leftAt`, in milliseconds since 1970. */
  ring(call: PhoneCall, recipientId: string, leftAt?: number) {
    return this.#calls.change(call.callId, async known => {
      if (leftAt === undefined && known) return known
      // The member may be back before the service worker has heard that they had gone.
      const isBack = (known?.takenAt ?? 0) > (leftAt ?? 0)
      if (isDecided(known) || isBack || (await this.#shown(call.callId)).length > 0) return known
      const rings = rungCall(call, recipientId, 'notification')
      await this.#show(call, rings)
      if (this.#needs.notifications.repeats) void this.#ringOn(call, rings)
      return rings
    })
  }

  /** `isWanted`: whether the app is still there by then. */
  leaveToApp(call: PhoneCall, recipientId: string, isWanted: () => boolean) {
    return this.#calls.change(call.callId, async known => {
      // Noted now: what follows may last until after the member has left again.
      const takenAt = Date.now()
      if (!isWanted()) return known
      await this.#close(call.callId)
      // What was pressed on the notification has not reached the app yet, and must not be forgotten.
      if (isDecided(known)) return known
      return { ...rungCall(call, recipientId, 'app'), takenAt }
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

  /** One sound is easily missed. The browser may stop the service worker before the call is over. */
  async #ringOn(call: PhoneCall, rings: RungCall) {
    try {
      for (let stands = true; stands && rings.endsAt > Date.now(); ) {
        await wait(pause)
        await this.#calls.change(call.callId, async known => {
          // The member may have swiped the notification away.
          const notes = await this.#shown(call.callId)
          stands = known!.state === 'notification' && known!.endsAt === rings.endsAt && notes.length > 0
          if (stands) await this.#show(call, rings)
          return known!
        })
      }
      await this.#needs.notifications.tidy()
    } catch (error) {
      reporter.reportError(error, 'a call that rings on')
    }
  }

  async #show({ callId, peerName, kind, declineToken }: PhoneCall, { recipientId, endsAt }: RungCall) {
    const { incoming, buttons } = callLabelsFor(this.#needs.l10n, kind)
    await this.#needs.notifications.showNote({
      about: callId,
      title: peerName,
      body: incoming,
      payload: { kind: 'call', recipientId, callId, declineToken },
      buttons,
      isUrgent: true,
      lasts: endsAt - Date.now(),
    })
  }

  async #close(callId: string) {
    for (const { close } of await this.#shown(callId)) close()
  }

  async #shown(callId: string) {
    return (await this.#needs.notifications.shown('call')).filter(({ about }) => about === callId)
  }
}

const isDecided = (known?: RungCall) => known && !['notification', 'app'].includes(known.state)

const rungCall = (
  { callId, peerName, kind, ringsFor }: PhoneCall,
  recipientId: string,
  state: 'notification' | 'app',
): RungCall => ({ callId, recipientId, state, endsAt: Date.now() + ringsFor, peerName, kind })
