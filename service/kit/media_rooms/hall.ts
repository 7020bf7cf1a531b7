/*
 * Leads members into media rooms and owns the one media port that the rooms share. A client comes
 * in through enter, which upgrades its connection to a WebSocket and then either joins it to a
 * room or resumes its earlier place; perform admits a participant without a client. Both find the
 * room by the name in the pass and create it if needed.
 */
import type { IncomingMessage } from 'node:http'
import type { Duplex } from 'node:stream'
import { gunzipSync } from 'node:zlib'
import {
  DisconnectReason,
  JoinRequest,
  LeaveRequest_Action,
  SignalResponse,
  WrappedJoinRequest,
  WrappedJoinRequest_Compression,
} from '@livekit/protocol'
import { WebSocketServer } from 'ws'
import { MediaPort } from './media_port'
import { listenTo } from './participant'
import type { Pass, Source } from './pass'
import { perform } from './performer'
import type { Recording } from './recording'
import { type Keeper, Room } from './room'

/** Where all rooms are. It is built when the first member comes. */
export class Hall {
  readonly #rooms = new Map<string, Room>()
  readonly #sockets = new WebSocketServer({ noServer: true })

  /**
   * Private because the port opens asynchronously: open awaits it first, so a Hall never exists
   * without its port.
   */
  private constructor(
    private readonly port: MediaPort,
    private readonly keeper: Keeper,
  ) {}

  static async open(keeper: Keeper) {
    return new Hall(await MediaPort.open(), keeper)
  }

  enter(pass: Pass, query: URLSearchParams, request: IncomingMessage, wire: Duplex, head: Buffer) {
    this.#sockets.handleUpgrade(request, wire, head, socket =>
      listenTo(socket, () => {
        const { reconnect, participantSid, publisherOffer } = readJoinRequest(query)
        if (!reconnect) return this.#roomOf(pass).join(pass, publisherOffer, socket)
        // Resuming works only if the pass still holds the very participant that the client names;
        // otherwise the client is told to reconnect, and that message must go out before the
        // socket closes.
        if (pass.participant?.id === participantSid) return pass.participant.resume(socket)
        // The participant's place in the room is gone: the client has to come in anew.
        const value = { reason: DisconnectReason.STATE_MISMATCH, action: LeaveRequest_Action.RECONNECT }
        socket.send(new SignalResponse({ message: { case: 'leave', value } }).toBinary())
        socket.close()
      }),
    )
  }

  /** Lets somebody in without a client: a recording speaks for them. */
  perform(pass: Pass, recording: Recording, sent: readonly Source[]) {
    perform(this.#roomOf(pass).admit(pass), recording, sent)
  }

  #roomOf({ room: name }: Pass): Room {
    const known = this.#rooms.get(name)
    if (known) return known
    // The callback lets a room take itself off the map, after which the next pass with that name
    // gets a new room.
    const room = new Room(name, this.port, this.keeper, () => this.#rooms.delete(name))
    this.#rooms.set(name, room)
    return room
  }

  close() {
    for (const room of this.#rooms.values()) room.close()
    this.port.close()
  }
}

/**
 * The request is wrapped twice: base64url around a message that holds the real one, gzipped or
 * not. Without the parameter, the empty bytes decode to default values, so reconnect is false and
 * the client joins as new.
 */
function readJoinRequest(query: URLSearchParams): JoinRequest {
  const packed = Buffer.from(query.get('join_request') ?? '', 'base64url')
  const { compression, joinRequest } = WrappedJoinRequest.fromBinary(packed)
  const isZipped = compression === WrappedJoinRequest_Compression.GZIP
  return JoinRequest.fromBinary(isZipped ? gunzipSync(joinRequest) : joinRequest)
}
