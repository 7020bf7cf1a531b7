import { type Json, present } from '@/core/json'

/** How the service lets somebody into a media room. */
export interface RoomConnection {
  readonly url: string
  readonly token: string
  /** Names this way into the room. Who only watches has none. */
  readonly connectionId?: string
  /** This connection takes over from another device of the member, as soon as it is confirmed. */
  readonly replacing: boolean
}

/** The service names whoever is in a room by their id, ":" and that of their connection. */
export const memberOf = (identity: string) => identity.split(':')[0]!

export const readRoomConnection = (json: Json): RoomConnection =>
  present({
    url: json.text('url'),
    token: json.text('token'),
    connectionId: json.optional.text('connectionId'),
    replacing: json.boolean('replacing'),
  })
