import { plural, texts } from '@/core/l10n/texts'
import { apiName } from '@/core/network/api_enum'
import { courierBy } from '@/core/outbox/courier_by'
import { farewellEnd } from '@/core/outbox/farewells'
import type { ParcelKind } from '@/core/outbox/parcel'
import { CallsRepository } from '../../data/calls_repository'

const ways = ['hangUp', 'abandon', 'decline'] as const

export interface CallEnding {
  readonly callId: string
  /** 'abandon': the call goes on by another device of the member. */
  readonly how: (typeof ways)[number]
  /** The connection to the room. A call that goes on by another one is not touched, however late this arrives. */
  readonly connectionId?: string | undefined
}

/** Tells the service that a call is over for the member. Until it has heard that, the other one is kept waiting. */
export const callEndParcels: ParcelKind<CallEnding, unknown> = {
  name: 'callEnd',
  counted: texts({
    en: (n: number) =>
      plural(n, { one: 'the request to end a call', other: `the requests to end ${n} calls` }),
    ru: n =>
      plural(n, {
        one: 'запрос на завершение звонка',
        few: `запросы на завершение ${n} звонков`,
        many: `запросы на завершение ${n} звонков`,
      }),
  }),
  read: json => ({
    callId: json.text('callId'),
    how: json.enum('how', ways),
    connectionId: json.optional.text('connectionId'),
  }),
  write: ({ callId, how, connectionId }) => ({
    callId,
    how: apiName(how),
    ...(connectionId !== undefined && { connectionId }),
  }),
  courier: courierBy((api, { content: { callId, how, connectionId } }) => {
    const service = new CallsRepository(api)
    if (how === 'decline') return service.decline(callId)
    return how === 'abandon' && connectionId !== undefined
      ? service.abandon(callId, connectionId)
      : service.hangUp(callId, connectionId)
  }),
  end: farewellEnd,
}
