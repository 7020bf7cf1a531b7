import { reporter } from '@/core/errors/reporter'
import { localizationsProvider } from '@/core/l10n/localizations'
import { appForegroundProvider } from '@/core/lifecycle/app_foreground'
import { provider } from '@/platform/container/container'
import { ringerProvider } from '@/platform/sound/ringer'
import { loadCallMedia } from '../data/call_media_factory'
import { callLimitsProvider } from '../domain/call_limits'
import type { PhoneCall } from '../domain/phone_calls'
import { callControllerProvider } from './call_controller/call_controller'
import { callPeerName } from './call_status'
import { phoneCallsProvider } from './phone_calls'

const tell = (step: Promise<void>) =>
  void step.catch(error => reporter.reportError(error, 'a call step not given to the phone'))

/** The call that rings. It is built anew for each one, so that the phone hears of the end of the last. */
const ringingCallProvider = provider<PhoneCall | undefined>('ringingCall', ref => {
  const ringing = ref.watch(callControllerProvider, session =>
    session.phase === 'incoming' ? session : undefined,
  )
  if (!ringing) return undefined
  const phone = ref.read(phoneCallsProvider)
  const { id: callId, kind } = ringing.call
  const calls = ref.read(callControllerProvider.controller)
  ref.onDispose(() => {
    // One that was accepted may ring again: the service cannot always be told.
    if (calls.state.phase !== 'answering') tell(phone.end(callId))
  })
  return {
    callId,
    kind,
    peerName: callPeerName(ref.read(localizationsProvider), ringing),
    ringsFor: ref.read(callLimitsProvider).ringTimeoutMs,
    declineToken: ringing.declineToken,
  }
})

/** A duty: a call rings in the app while that is in front, else by a notification, if those may ring; never by both. */
export const callRingingProvider = provider('callRinging', ref => {
  const call = ref.watch(ringingCallProvider)
  if (!call) return
  const phone = ref.read(phoneCallsProvider)
  if (!ref.watch(appForegroundProvider)) return tell(phone.ring(call))
  tell(phone.quiet(call))
  loadCallMedia()
  const ringer = ref.read(ringerProvider)
  ringer.start()
  ref.onDispose(() => ringer.stop())
})
