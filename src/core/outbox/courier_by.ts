import { family } from '@/platform/container/container'
import type { ApiClient } from '../network/api_client'
import type { ServiceClock } from '../network/service_clock'
import { accountApiClientProvider } from '../providers'
import type { Courier, Parcel, Recall } from './parcel'

/** The courier of a kind whose parcels take one request. */
export const courierBy = <Content, Outcome>(
  request: (api: ApiClient, parcel: Parcel<Content>) => Promise<Outcome>,
) =>
  family('courier', (ref, userId: string): Courier<Content, Outcome> => {
    const api = ref.watch(accountApiClientProvider(userId))
    return (parcel, _, thrownAway) => request(api.repeatingUntil(thrownAway), parcel)
  })

export const recallBy = <Content, Outcome>(
  remove: (api: ApiClient, ...taken: Parameters<Recall<Content, Outcome>>) => Promise<Outcome | undefined>,
) =>
  family('recall', (ref, userId: string): Recall<Content, Outcome> => {
    const api = ref.watch(accountApiClientProvider(userId))
    return (parcel, made) => remove(api, parcel, made)
  })

/** Whether the service may have made this of a parcel with the same words. To be asked after its first answer, too. */
export const mayBeMadeOf = (
  parcel: Parcel,
  { id, createdAt }: { readonly id: string; readonly createdAt: Date },
  clock: Pick<ServiceClock, 'at'>,
) =>
  parcel.madeAs === undefined
    ? +createdAt >= earliest(parcel, clock) && !parcel.others?.includes(id)
    : id === parcel.madeAs

/**
 * By the service's clock, in milliseconds: nothing older can have been made of the parcel. To be asked after the first
 * answer, which tells the service's time.
 */
export const earliest = ({ notBefore, doubtfulSince, sentAt }: Parcel, clock: Pick<ServiceClock, 'at'>) =>
  notBefore ?? clock.at(doubtfulSince ?? sentAt)
