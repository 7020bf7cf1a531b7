/*
 * Decides whether the app or a notification rings for a call, and brings taps on notifications to
 * the app. quiet() takes a call over from the notification, and ring() gives it back by passing a
 * push to the service worker; #rungHere links the two. Taps are kept in the store as states of
 * calls, which look() reads and tells to those who listen. The provider looks again when a note is
 * tapped and when the app comes to the front.
 */
import { sessionUserIdProvider } from '@/core/auth/session'
import { reporter } from '@/core/errors/reporter'
import { Events } from '@/core/events'
import type { JsonObject } from '@/core/json'
import { readAppLocalizations } from '@/core/l10n/localizations'
import { appForegroundProvider } from '@/core/lifecycle/app_foreground'
import type { Background } from '@/core/push/push_kind'
import { SystemNotifications } from '@/core/push/system_notifications'
import { localStoreProvider } from '@/core/storage/account_stores'
import { hasWebRtc } from '@/platform/capture/web_rtc'
import { provider } from '@/platform/container/container'
import { type PushDevice, pushDeviceProvider } from '@/platform/worker/push_subscription'
import { shadeProvider } from '@/platform/worker/shade'
import { hearWorker, tellWorker } from '@/platform/worker/worker_messages'
import { RungCalls } from '../data/rung_calls'
import type { PhoneCall, PhoneCallAction, PhoneCalls } from '../domain/phone_calls'
import { CallNotes } from './call_notes'
import { pushOfLeftCall } from './call_pushes'

interface Needs extends Pick<Background, 'notifications' | 'store'> {
  readonly device: Pick<PushDevice, 'permission'>
  /** The account for which calls ring. What was pressed for another one waits until that is in front. */
  readonly userId: string
  readonly localizations: () => Promise<Background['l10n']>
  /** Gives a push to the service worker. */
  readonly passOn: (push: JsonObject) => void
}

export class NotedPhoneCalls implements PhoneCalls {
  readonly isSetUp = hasWebRtc()
  readonly #needs: Needs
  readonly #calls: RungCalls
  /** The call for which the app rings itself. */
  #rungHere: string | undefined
  readonly #actions = new Events<PhoneCallAction>()

  constructor(needs: Needs) {
    this.#needs = needs
    this.#calls = new RungCalls(needs.store)
  }

  async ring(call: PhoneCall) {
    const { device, userId, passOn } = this.#needs
    // Read and cleared before anything else, so a second ring() in a row, or one for a call the
    // app never took, passes nothing on.
    const wasRungHere = this.#rungHere === call.callId
    this.#rungHere = undefined
    if (wasRungHere && device.permission === 'granted') passOn(pushOfLeftCall(call, userId))
  }

  async quiet(call: PhoneCall) {
    // Set before the first await: a ring() that comes while the texts still load already finds the
    // call marked.
    this.#rungHere = call.callId
    // Asked again later, after the waits: a ring() in between, or a quiet() for another call, has
    // changed the mark and the takeover is no longer wanted.
    const isWanted = () => this.#rungHere === call.callId
    await (await this.#notes()).leaveToApp(call, this.#needs.userId, isWanted)
  }

  async end(callId: string) {
    await (await this.#notes()).end(callId, this.#needs.userId)
  }

  listen(heard: (action: PhoneCallAction) => void) {
    return this.#actions.listen(heard)
  }

  readonly look = async () => {
    try {
      for (const { callId, recipientId, endsAt, state } of await this.#calls.all()) {
        // Calls of other accounts are skipped but stay in the store, so their member still finds
        // them after signing in, as long as the call has not run out.
        const isOurs = recipientId === this.#needs.userId && endsAt > Date.now()
        if (!isOurs || state === 'app' || state === 'over') continue
        // At once: the other one waits, and a phone that has just been opened is busy.
        this.#actions.tell({ callId, kind: state === 'notification' ? 'look' : state })
        // An answer is told once: as 'app', the next look() passes over it. A refusal keeps its
        // state and is told again until endsAt.
        if (state === 'answer') await this.#calls.change(callId, known => ({ ...known!, state: 'app' }))
      }
    } catch (error) {
      // Errors end here, as callers do not wait for the result or only chain onto it.
      reporter.reportError(error, 'taps on notifications of calls')
    }
  }

  async #notes() {
    return new CallNotes({ ...this.#needs, l10n: await this.#needs.localizations() })
  }
}

/**
 * A change of account or store builds a new instance, and the old one stops hearing the worker.
 */
export const phoneCallsProvider = provider<PhoneCalls>('phoneCalls', ref => {
  const calls = new NotedPhoneCalls({
    device: ref.read(pushDeviceProvider),
    // Without a session, there are no calls.
    userId: ref.watch(sessionUserIdProvider) ?? '',
    notifications: new SystemNotifications(ref.read(shadeProvider)),
    store: ref.watch(localStoreProvider),
    localizations: () => readAppLocalizations(ref),
    passOn: push => void tellWorker('push', push),
  })
  // The worker gets its reply only after look() has gone through the calls.
  ref.onDispose(hearWorker({ 'note tapped': () => calls.look().then(() => true) }))
  ref.listen(appForegroundProvider, isInFront => isInFront && void calls.look())
  return calls
})
