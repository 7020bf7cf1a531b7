import { meProvider } from '@/core/auth/me'
import { sessionUserIdProvider } from '@/core/auth/session'
import { accountValue } from '@/core/values/account_value'
import { LoadedValue } from '@/core/values/loaded_value'
import { profileChangesProvider } from '@/features/people/data/profile_changes'
import { controllerProvider, type Loaded, provider } from '@/platform/container/container'
import { after } from '@/platform/time/timers'
import { subscriptionEventsProvider, tavoPlusRefusalsProvider } from '../data/subscription_events'
import { subscriptionsRepositoryProvider } from '../data/subscriptions_repository'
import type { SubscriptionEntitlement } from '../domain/subscription_entitlement'

/** The member's time with Tavo+, by the service's word. */
class Entitlement extends LoadedValue<SubscriptionEntitlement> {
  #stop = () => {}

  /** Learns from a receipt how long Tavo+ is paid: the service's own event may come late, or not at all. */
  paidUntil(expiresAt: Date) {
    const remaining = expiresAt.getTime() - Date.now()
    if (remaining > 0)
      this.learn(known =>
        known?.expiresAt && known.expiresAt >= expiresAt ? known : { isActive: true, remaining, expiresAt },
      )
    void this.refreshQuietly()
  }

  protected override async load() {
    await super.load()
    const { value } = this.state
    if (!this.isCurrent || !value?.isActive) return
    this.#stop()
    this.#stop = after(value.remaining, () => this.refreshQuietly())
  }

  override dispose() {
    this.#stop()
    super.dispose()
  }
}

export const entitlementProvider = controllerProvider('entitlement', ref => {
  const subscriptions = ref.watch(subscriptionsRepositoryProvider)
  return accountValue(
    ref,
    new Entitlement(() => subscriptions.entitlement()),
    subscriptionEventsProvider,
    tavoPlusRefusalsProvider,
  )
})

/** Whether the member has Tavo+. */
export const tavoPlusProvider = provider('tavoPlus', (ref): Loaded<boolean> => {
  if (ref.watch(sessionUserIdProvider) === undefined) return { value: false, busy: false }
  const { value, ...state } = ref.watch(entitlementProvider)
  return value ? { ...state, value: value.isActive } : state
})

/**
 * What only members with Tavo+ may do is open while this is true, and closed as long as it is not certain. It stays
 * open while the service is asked again: otherwise, with each return to the app, buttons would disappear for a moment,
 * and a chosen reaction would turn into a heart.
 */
export const hasActiveTavoPlusProvider = provider('hasActiveTavoPlus', ref =>
  ref.watch(tavoPlusProvider, ({ value, error }) => value === true && error === undefined),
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
