import { family } from '@/platform/container/container'
import { type Json, present } from '../json'
import type { ApiClient } from '../network/api_client'
import { unlessMissing } from '../network/api_exception'
import { path } from '../network/api_path'
import { findInPages } from '../network/page'
import { serviceClockProvider } from '../network/service_clock'
import { accountApiClientProvider } from '../providers'
import { earliest } from './courier_by'
import type { Parcel, Recall } from './parcel'

const readSent = (json: Json) =>
  present({
    id: json.text('id'),
    clientMessageId: json.text('clientMessageId'),
    senderId: json.text('senderId'),
    createdAt: json.time('createdAt'),
    deletedAt: json.optional.time('deletedAt'),
  })

/**
 * Takes back what becomes a message in a conversation. `findChat` gives the id of that, if there is one. The service keeps
 * the id that the message was given here, so it can be found though its answer was lost.
 */
export const messageRecall = <Content, Outcome>(
  findChat: (api: ApiClient, parcel: Parcel<Content>) => Promise<string | undefined>,
) =>
  family('messageRecall', (ref, userId: string): Recall<Content, Outcome> => {
    const api = ref.watch(accountApiClientProvider(userId))
    const clock = ref.watch(serviceClockProvider)
    return async parcel => {
      const chatId = await findChat(api, parcel)
      if (chatId === undefined) return undefined
      const sent = await findInPages(
        before => api.getPage(path`/chats/${chatId}/messages`, readSent, { query: { before } }),
        ({ clientMessageId, senderId }) => clientMessageId === parcel.id && senderId === userId,
        ({ createdAt }) => +createdAt < earliest(parcel, clock),
      ).catch(unlessMissing)
      if (sent && !sent.deletedAt)
        await api.send('DELETE', path`/chats/${chatId}/messages/${sent.id}`).catch(unlessMissing)
      return undefined
    }
  })
