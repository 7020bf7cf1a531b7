import { plural, texts } from '@/core/l10n/texts'
import { courierBy } from '@/core/outbox/courier_by'
import { farewellEnd } from '@/core/outbox/farewells'
import type { ParcelKind } from '@/core/outbox/parcel'
import { HostingRepository } from '../data/hosting_repository'

export interface StreamEnd {
  readonly streamId: string
  /** The host's connection. A stream that goes on by another one is not touched, however late this arrives. */
  readonly connectionId: string | null
  /** The connection was never used: it is given up, and the stream goes on. */
  readonly isUnused: boolean
}

/** Tells the service that a host has ended their stream: nobody else does that for them. */
export const streamEndParcels: ParcelKind<StreamEnd, unknown> = {
  name: 'streamEnd',
  counted: texts({
    en: (n: number) =>
      plural(n, { one: 'the request to end your stream', other: `the requests to end ${n} streams` }),
    ru: n =>
      plural(n, {
        one: 'запрос на завершение эфира',
        few: `запросы на завершение ${n} эфиров`,
        many: `запросы на завершение ${n} эфиров`,
      }),
  }),
  read: json => ({
    streamId: json.text('streamId'),
    connectionId: json.optional.text('connectionId') ?? null,
    isUnused: json.boolean('isUnused'),
  }),
  write: end => ({ ...end }),
  courier: courierBy((api, { content: { streamId, connectionId, isUnused } }) => {
    const service = new HostingRepository(api)
    return isUnused && connectionId !== null
      ? service.abandon(streamId, connectionId)
      : service.end(streamId, connectionId ?? undefined, { closing: true })
  }),
  end: farewellEnd,
}
