import { accountValue } from '@/core/values/account_value'
import { LoadedValue } from '@/core/values/loaded_value'
import { accessNewsProvider } from '@/features/people/data/relations'
import { controllerFamily } from '@/platform/container/container'
import { liveNowChangesProvider } from '../../data/live_now_changes'
import type { LiveStream } from '../../domain/live_stream'
import { type OrderRepository, orderRepositoryProvider } from '../../order/data/order_repository'
import { findingRepositoryProvider } from '../data/finding_repository'

/** What a member is on air with now, as the host or beside another one. */
export const onAirOfProvider = controllerFamily('onAirOf', (ref, userId: string) => {
  const service = ref.watch(findingRepositoryProvider)
  const onAir = new LoadedValue<LiveStream | undefined>(() => service.onAirOf(userId))
  ref.onDispose(
    ref.watch(liveNowChangesProvider).listen(change =>
      onAir.update(held => {
        const streams = change(held ? [held] : [])
        return streams.find(({ id, host }) => id === held?.id || host.id === userId)
      }),
    ),
  )
  return accountValue(ref, onAir, accessNewsProvider)
})

/** Whether the member has closed all their streams to somebody. */
class ShutOut extends LoadedValue<boolean> {
  constructor(
    private readonly userId: string,
    private readonly service: Pick<OrderRepository, 'isShutOut' | 'reopen'>,
  ) {
    super(() => service.isShutOut(userId))
  }

  readonly reopen = async () => {
    await this.service.reopen(this.userId)
    this.update(() => false)
  }
}

export const shutOutProvider = controllerFamily('shutOut', (ref, userId: string) =>
  accountValue(ref, new ShutOut(userId, ref.watch(orderRepositoryProvider))),
)
