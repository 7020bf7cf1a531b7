import { meProvider } from '@/core/auth/me'
import { sessionGenerationProvider, sessionUserIdProvider } from '@/core/auth/session'
import { catchUpProvider } from '@/core/realtime/catch_up'
import { profileChangesProvider } from '@/features/people/data/profile_changes'
import { asyncProvider, type Loaded, provider } from '@/platform/container/container'
import { after } from '@/platform/timers'
import { subscriptionEventsProvider } from '../data/subscription_events'
import { subscriptionsRepositoryProvider } from '../data/subscriptions_repository'

/**
 * Whether the member has Tavo+, by the service's word. It is asked again when that time is over, when the service tells
 * of a change, and after a gap: never in between.
 */
export const tavoPlusProvider = asyncProvider('tavoPlus', async ref => {
  ref.watch(sessionGenerationProvider)
  if (ref.watch(sessionUserIdProvider) === undefined) return false
  ref.onDispose(ref.watch(subscriptionEventsProvider).listen(() => ref.invalidateSelf()))
  ref.listen(catchUpProvider, () => ref.invalidateSelf())
  const { isActive, remaining } = await ref.watch(subscriptionsRepositoryProvider).entitlement()
  if (isActive) ref.onDispose(after(remaining, () => ref.invalidateSelf()))
  return isActive
})

/** What only members with Tavo+ may do is open while this is true, and closed as long as it is not certain. */
export const hasActiveTavoPlusProvider = provider('hasActiveTavoPlus', ref =>
  ref.watch(tavoPlusProvider, ({ value, error, busy }) => value === true && !busy && error === undefined),
)

/** A duty of the app: the member's own record says what is true of Tavo+. */
export const subscriptionSyncProvider = provider('subscriptionSync', ref => {
  const memberId = ref.watch(sessionUserIdProvider)
  if (memberId === undefined) return
  const me = ref.watch(meProvider.controller)
  const changes = ref.watch(profileChangesProvider)
  ref.onDispose(
    ref.watch(subscriptionEventsProvider).listen(() => {
      void me.refreshQuietly()
      changes.tell(memberId)
    }),
  )
  if (!ref.watch(meProvider, ({ value }) => value?.hasTavoPlus === true)) return
  // This also keeps the clock running that ends it in time.
  const compare = ({ value, busy }: Loaded<boolean>) => {
    if (value === false && !busy) void me.refreshQuietly()
  }
  ref.listen(tavoPlusProvider, compare)
  compare(ref.read(tavoPlusProvider))
})
