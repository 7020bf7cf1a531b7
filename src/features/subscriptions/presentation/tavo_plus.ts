import { meProvider } from '@/core/auth/me'
import { sessionGenerationProvider, sessionUserIdProvider } from '@/core/auth/session'
import { catchUpProvider } from '@/core/realtime/catch_up'
import { profileChangesProvider } from '@/features/people/data/profile_changes'
import { asyncProvider, type Loaded, provider } from '@/platform/container/container'
import { after } from '@/platform/timers'
import { subscriptionEventsProvider } from '../data/subscription_events'
import { subscriptionsRepositoryProvider } from '../data/subscriptions_repository'
import type { SubscriptionEntitlement } from '../domain/subscription_entitlement'

const none: SubscriptionEntitlement = { isActive: false, remaining: 0 }

/**
 * The member's time with Tavo+, by the service's word. It is asked again when that time is over, when the service tells
 * of a change, and after a gap: never in between.
 */
export const entitlementProvider = asyncProvider('entitlement', async ref => {
  ref.watch(sessionGenerationProvider)
  if (ref.watch(sessionUserIdProvider) === undefined) return none
  ref.onDispose(ref.watch(subscriptionEventsProvider).listen(() => ref.invalidateSelf()))
  const askedAt = performance.now()
  let isKnown = false
  ref.listen(catchUpProvider, () => {
    if (!isKnown || askedAt <= ref.read(catchUpProvider.controller).missedBefore) ref.invalidateSelf()
  })
  const entitlement = await ref.watch(subscriptionsRepositoryProvider).entitlement()
  isKnown = true
  if (entitlement.isActive) ref.onDispose(after(entitlement.remaining, () => ref.invalidateSelf()))
  return entitlement
})

/** Whether the member has Tavo+. */
export const tavoPlusProvider = provider('tavoPlus', (ref): Loaded<boolean> => {
  const { value, ...state } = ref.watch(entitlementProvider)
  return value ? { ...state, value: value.isActive } : state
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
