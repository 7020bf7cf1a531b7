/*
 * Loads who is on air in a stream from the order repository, and has that list checked again
 * whenever the guests that the live room knows change.
 */
import { accountValue } from '@/core/values/account_value'
import { LoadedValue } from '@/core/values/loaded_value'
import { controllerFamily } from '@/platform/container/container'
import { liveGuestsProvider } from '../../presentation/live_room'
import { orderRepositoryProvider } from '../data/order_repository'

/** Who is on air. */
export const liveParticipantsProvider = controllerFamily('liveParticipants', (ref, streamId: string) => {
  const service = ref.watch(orderRepositoryProvider)
  const onAir = new LoadedValue(() => service.participants(streamId))
  // The guests themselves are not taken over: their change only signals that the list may be old.
  ref.listen(liveGuestsProvider(streamId), () => onAir.upkeep.mayHaveChanged())
  return accountValue(ref, onAir)
})
