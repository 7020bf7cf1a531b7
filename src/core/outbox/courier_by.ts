import { family } from '@/platform/container/container'
import type { ApiClient } from '../network/api_client'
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
