import { family } from '@/platform/container/container'
import type { ApiClient } from '../network/api_client'
import { accountApiClientProvider } from '../providers'
import type { Courier, Parcel } from './parcel'

/** For what takes one request. */
export const courierBy = <Content, Outcome>(
  request: (api: ApiClient, parcel: Parcel<Content>) => Promise<Outcome>,
) =>
  family('courier', (ref, userId: string): Courier<Content, Outcome> => {
    const api = ref.watch(accountApiClientProvider(userId))
    return parcel => request(api, parcel)
  })
