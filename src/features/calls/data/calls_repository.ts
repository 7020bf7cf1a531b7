import type { Json } from '@/core/json'
import { type RoomConnection, readRoomConnection } from '@/core/livekit/room_connection'
import type { ApiClient } from '@/core/network/api_client'
import { apiName } from '@/core/network/api_enum'
import { type ApiPath, path } from '@/core/network/api_path'
import { apiClientProvider } from '@/core/providers'
import { provider } from '@/platform/container/container'
import { type CallInfo, type IncomingCallInfo, readCallInfo, readIncomingCall } from '../domain/call_info'
import type { CallKind } from '../domain/call_record'

/** A call that the member takes part in, and their way into its room. */
export interface JoinedCall {
  readonly call: CallInfo
  readonly connection: RoomConnection
}

const readJoinedCall = (json: Json): JoinedCall => ({
  call: json.object('call', readCallInfo),
  connection: json.object('connection', readRoomConnection),
})

/** Says that this app confirms its media connection, and keeps it alive by heartbeats. */
const protocol = 'presence-v1'

export class CallsRepository {
  constructor(private readonly api: ApiClient) {}

  create(userId: string, kind: CallKind): Promise<JoinedCall> {
    const body = { userId, kind: apiName(kind), protocol }
    return this.api.send('POST', path`/calls`, { body, read: readJoinedCall })
  }

  accept(id: string): Promise<JoinedCall> {
    return this.api.send('POST', path`/calls/${id}/accept`, { body: { protocol }, read: readJoinedCall })
  }

  decline(id: string) {
    return this.api.send('POST', path`/calls/${id}/decline`)
  }

  ready(id: string, connectionId: string): Promise<CallInfo> {
    return this.api.send('POST', path`/calls/${id}/ready`, { body: { connectionId }, read: readCallInfo })
  }

  heartbeat(id: string, connectionId: string | undefined): Promise<CallInfo> {
    const body = { connectionId: connectionId ?? null }
    return this.api.send('POST', path`/calls/${id}/heartbeat`, { body, retry: false, read: readCallInfo })
  }

  hangUp(id: string, connectionId: string | undefined) {
    return this.#leave(path`/calls/${id}/hangup`, connectionId)
  }

  /** Gives up a connection that never took over; the call goes on where it is. */
  abandon(id: string, connectionId: string) {
    return this.#leave(path`/calls/${id}/abandon`, connectionId)
  }

  /** The page may close right after this request. */
  #leave(way: ApiPath, connectionId: string | undefined) {
    return this.api.send('POST', way, { body: { connectionId: connectionId ?? null }, outlivesPage: true })
  }

  /** What rings for the member at this moment. */
  ringing(): Promise<IncomingCallInfo[]> {
    return this.api.getObject(path`/calls/ringing`, json => json.wholeList('items', readIncomingCall))
  }

  get(id: string): Promise<CallInfo> {
    return this.api.getObject(path`/calls/${id}`, readCallInfo)
  }

  history = (cursor?: string) => this.api.getPage(path`/calls`, readCallInfo, { query: { cursor } })
}

export const callsRepositoryProvider = provider(
  'callsRepository',
  ref => new CallsRepository(ref.watch(apiClientProvider)),
)
