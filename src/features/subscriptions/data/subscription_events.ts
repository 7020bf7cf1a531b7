import { Events } from '@/core/events'
import { refusalsProvider } from '@/core/network/refusals'
import { realtimeEvents } from '@/core/realtime/realtime_events'
import { provider } from '@/platform/container/container'

/** The member's time with Tavo+ has changed, by a purchase, a gift or its end. */
export const subscriptionEventsProvider = realtimeEvents('subscriptionEvents', {
  'subscription:changed': json => json.time('expiresAt'),
})

/** The service has refused something for lack of Tavo+, whatever it was. */
export const tavoPlusRefusalsProvider = provider('tavoPlusRefusals', ref => {
  const refusals = new Events<void>()
  ref.onDispose(ref.watch(refusalsProvider).listen(code => code === 'tavo_plus_required' && refusals.tell()))
  return refusals
})
