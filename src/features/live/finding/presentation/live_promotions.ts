/*
 * Loads the promotions of one surface, takes streams out of the list as news of them arrives, and
 * remembers what the service answered about each one the member saw. The list and the impressions
 * are separate providers for the same surface, and `keyOf` joins them. A promotion goes to the
 * service through `see`, whose answer lands in the state under that key; until then the key is
 * absent, which is different from false.
 */
import { sessionGenerationProvider } from '@/core/auth/session'
import { reporter } from '@/core/errors/reporter'
import { UserFacingError } from '@/core/errors/user_facing_error'
import { accountValue } from '@/core/values/account_value'
import { LoadedValue } from '@/core/values/loaded_value'
import { Controller, controllerFamily } from '@/platform/container/container'
import {
  type LiveNowChange,
  liveNowChangesProvider,
  streamEndsProvider,
  without,
} from '../../data/live_now_changes'
import { keepFresh } from '../../presentation/keep_fresh'
import { findingRepositoryProvider } from '../data/finding_repository'
import type { LivePromotion, PromotionSurface } from '../domain/live_promotion'

/** In milliseconds. */
const freshness = 30_000

export const livePromotionsProvider = controllerFamily('livePromotions', (ref, surface: PromotionSurface) => {
  const live = ref.watch(findingRepositoryProvider)
  const list = new LoadedValue(() => live.promotions(surface))
  if (surface === 'inbox') void list.showKept(() => live.keptIfNone('live-promotions'))
  keepFresh(ref, list, freshness)
  // A change takes a list of streams and gives one back, so each promotion is tried as a list of
  // one and stays if its own id returns. News can therefore shorten this list but never add to it.
  const leaveOut = (change: LiveNowChange) =>
    list.update(all => all.filter(({ stream }) => change([stream]).some(({ id }) => id === stream.id)))
  ref.onDispose(ref.watch(liveNowChangesProvider).listen(leaveOut))
  ref.onDispose(ref.watch(streamEndsProvider).listen(id => leaveOut(without(id))))
  return accountValue(ref, list)
})

/** A stream that reaches another level is promoted anew. */
export const keyOf = ({ level, stream }: LivePromotion) => `${stream.id} ${level}`

/** Which promotions the member has seen: true, or false where the service says that they are not for them. */
export class Impressions extends Controller<Readonly<Record<string, boolean>>> {
  readonly #told = new Set<string>()

  constructor(private readonly record: (promotion: LivePromotion) => Promise<boolean>) {
    super({})
  }

  /** Tells the service once that the member sees a promotion, however often they do. */
  readonly see = async (promotion: LivePromotion) => {
    const key = keyOf(promotion)
    if (this.#told.has(key)) return
    // Marked before the request, so a second call while the first is on its way ends above.
    this.#told.add(key)
    try {
      const isShown = await this.record(promotion)
      if (this.isCurrent) this.state = { ...this.state, [key]: isShown }
    } catch (error) {
      // Forgotten after a failure, so that a later call may ask again.
      this.#told.delete(key)
      if (!(error instanceof UserFacingError)) reporter.reportError(error, 'live promotion impression')
    }
  }
}

export const impressionsProvider = controllerFamily(
  'liveImpressions',
  (ref, surface: PromotionSurface) => {
    // The value goes unused: watching it gives another session its own `Impressions`, with nothing
    // told yet.
    ref.watch(sessionGenerationProvider)
    const repository = ref.watch(findingRepositoryProvider)
    return new Impressions(promotion => repository.recordImpression(surface, promotion))
  },
  { keepAlive: true },
)
