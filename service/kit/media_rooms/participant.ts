/*
 * Joins a member's signalling socket to their media connection. Requests from the socket are
 * decoded and change what the member publishes or is subscribed to, while an offer makes both
 * sides take up its sections before the answer is written from them. Media packets go from the
 * peer to the publishing side, and feedback is shared out between the two. The socket may be lost
 * and replaced while the participant and its peer stay, until a timer runs out or the room ends
 * the membership.
 */
import {
  ConnectionQuality,
  DisconnectReason,
  LeaveRequest_Action,
  ParticipantInfo,
  ParticipantInfo_State,
  ParticipantPermission,
  ServerInfo,
  type SessionDescription,
  SignalRequest,
  SignalResponse,
  TrackSource,
} from '@livekit/protocol'
import { WebSocket } from 'ws'
import { MediaPeer } from './media_peer'
import type { Pass } from './pass'
import { makeId, Publishing } from './publishing'
import type { Room } from './room'
import { readFeedback } from './rtcp'
import { readOffer, writeAnswer } from './sdp'
import { Subscribing } from './subscribing'

/** From this protocol on, sections are known by their names, and data channels have fixed numbers. */
export const server = new ServerInfo({ version: '1.9.0', protocol: 19 })

/** The kind of a message to a client, with its value. */
type Message = NonNullable<NonNullable<ConstructorParameters<typeof SignalResponse>[0]>['message']>

export const sources = { camera: TrackSource.CAMERA, microphone: TrackSource.MICROPHONE }

/** A message that makes no sense costs its sender the connection, and nobody else. */
export function listenTo(socket: WebSocket, act: () => void) {
  // Catches what act throws while it runs, so act must do its work synchronously: a promise that
  // fails later would slip past.
  try {
    act()
  } catch (error) {
    console.error('Not understood in a media room', error)
    socket.terminate()
  }
}

/** A member in a room: what they may do there, and what they and the service tell each other. */
export class Participant {
  readonly id = makeId('PA_')
  readonly publishing: Publishing
  readonly subscribing: Subscribing
  isGone = false
  readonly #peer: MediaPeer
  readonly #joinedAt = BigInt(Math.floor(Date.now() / 1000))
  #socket: WebSocket | undefined
  /**
   * Updates that found the socket closed, in order, until resume sends them.
   */
  #missed: Message[] = []
  #departure: NodeJS.Timeout | undefined
  #version = 0
  /**
   * The ICE name of the last offer, empty before the first.
   */
  #iceName = ''
  #answers = 0

  constructor(
    readonly room: Room,
    readonly pass: Pass,
  ) {
    pass.participant = this
    // The callbacks use publishing and subscribing, which are set further down, so the peer must
    // not call them while it is being constructed.
    this.#peer = new MediaPeer(room.port, pass, {
      rtp: packet => this.publishing.receive(packet),
      rtcp: packet => this.#hearFeedback(packet),
      connected: () => {
        room.announce(this)
        room.keeper.news.emit('joined', room.name, pass.member)
        // Before the connection, outgoing tracks ask for no key frames, so their streams are
        // chosen again now.
        this.subscribing.steer()
      },
    })
    this.publishing = new Publishing(this.id, this.#peer, (track, isThere) =>
      room.passOn(this, track, isThere),
    )
    this.subscribing = new Subscribing(this.#peer, ({ audio, video }) =>
      this.send({ case: 'mediaSectionsRequirement', value: { numAudios: audio, numVideos: video } }),
    )
  }

  /**
   * Raises the version at each call, so of two descriptions of a member the later has the higher
   * one. It is therefore no mere reading.
   */
  info(): ParticipantInfo {
    const { member, sends } = this.pass
    const tracks = Array.from(this.publishing.tracks.values(), each => each.info)
    return new ParticipantInfo({
      sid: this.id,
      identity: member,
      state: this.#peer.isConnected ? ParticipantInfo_State.ACTIVE : ParticipantInfo_State.JOINED,
      joinedAt: this.#joinedAt,
      version: ++this.#version,
      isPublisher: tracks.length > 0,
      tracks,
      permission: new ParticipantPermission({
        canSubscribe: true,
        canPublish: sends.length > 0,
        canPublishSources: sends.map(each => sources[each]),
      }),
    })
  }

  get quality() {
    // Somebody who never had a socket is not counted as lost; their loss of packets decides. A
    // loss of 0.04 is good, 0.05 already poor.
    if (this.#socket && this.#socket.readyState !== WebSocket.OPEN) return ConnectionQuality.LOST
    const { loss } = this.pass
    if (loss === 0) return ConnectionQuality.EXCELLENT
    return loss < 0.05 ? ConnectionQuality.GOOD : ConnectionQuality.POOR
  }

  send(message: Message) {
    if (this.#socket?.readyState === WebSocket.OPEN)
      this.#socket.send(new SignalResponse({ message }).toBinary())
    // Kept for a client that comes back: it would go on showing those who have left meanwhile.
    else if (this.#socket && message.case === 'update') this.#missed.push(message)
  }

  attach(socket: WebSocket) {
    // A new socket within the grace time keeps the member in the room.
    clearTimeout(this.#departure)
    this.#socket = socket
    socket.on('message', (data: Buffer) => listenTo(socket, () => this.#hear(SignalRequest.fromBinary(data))))
    socket.on('error', () => {})
    socket.on('close', () => {
      // When a client has come back, its old socket may close afterwards. That must not start the
      // timer against the new one, nor may a socket that closes after the participant has gone.
      if (this.#socket !== socket || this.isGone) return
      this.#departure = setTimeout(
        () => this.room.leave(this, DisconnectReason.SIGNAL_CLOSE),
        this.room.keeper.graceMs,
      )
    })
  }

  resume(socket: WebSocket) {
    // Comes first, since send writes to the current socket. The missed updates go before the full
    // list, which cannot tell who has left and would be overtaken by older news if it went first.
    this.attach(socket)
    this.send({ case: 'reconnect', value: { serverInfo: server } })
    for (const message of this.#missed.splice(0)) this.send(message)
    this.send({ case: 'update', value: { participants: this.room.everyone.map(each => each.info()) } })
  }

  /** Ends the connection as a lost network does. The place in the room is kept for a while. */
  hangUp() {
    // The close event then starts the grace timer, as no goodbye was said.
    this.#socket?.terminate()
  }

  remove() {
    this.room.dismiss(this, DisconnectReason.PARTICIPANT_REMOVED)
  }

  replace() {
    this.room.dismiss(this, DisconnectReason.DUPLICATE_IDENTITY)
  }

  sayGoodbye(reason: DisconnectReason) {
    this.send({ case: 'leave', value: { reason, action: LeaveRequest_Action.DISCONNECT } })
    // Unlike terminate, this lets the message before it still go out.
    this.#socket?.close()
  }

  close() {
    // Set before all else, so that a socket closing from now on starts no new timer.
    this.isGone = true
    clearTimeout(this.#departure)
    // Goes through a copy, because withdrawing takes tracks out of the map.
    for (const track of [...this.publishing.tracks.values()]) this.publishing.withdraw(track)
    this.subscribing.close()
    this.#peer.close()
    // The pass may already belong to a newer participant, who must stay reachable through it.
    if (this.pass.participant === this) this.pass.participant = undefined
  }

  /** Takes away what the pass does not allow any more. */
  heedPass() {
    for (const track of [...this.publishing.tracks.values()]) {
      if (this.#maySend(track.info.source)) continue
      this.publishing.withdraw(track)
      this.send({ case: 'trackUnpublished', value: { trackSid: track.info.sid } })
    }
    // Needed even if no track was withdrawn, because the permissions in the info follow the pass.
    this.room.announce(this)
  }

  #maySend(source: TrackSource) {
    return this.pass.sends.some(each => sources[each] === source)
  }

  #hear({ message }: SignalRequest) {
    switch (message.case) {
      case 'offer':
        return this.answer(message.value)
      case 'addTrack': {
        // A source that is not allowed gets no reply at all.
        if (!this.#maySend(message.value.source)) return
        const track = this.publishing.announce(message.value)
        return this.send({ case: 'trackPublished', value: { cid: message.value.cid, track } })
      }
      case 'mute': {
        const info = this.publishing.infoOf(message.value.sid)
        // An unknown track or an unchanged state is not announced to the room.
        if (!info || info.muted === message.value.muted) return
        info.muted = message.value.muted
        return this.room.announce(this)
      }
      case 'trackSetting':
        return this.subscribing.apply(message.value)
      case 'subscription': {
        const { trackSids, participantTracks, subscribe } = message.value
        const ids = [...trackSids, ...participantTracks.flatMap(each => each.trackSids)]
        // Starts from the tracks meant for this member, so ids of others have no effect.
        for (const track of this.room.tracksFor(this))
          if (ids.includes(track.info.sid)) this.subscribing[subscribe ? 'add' : 'remove'](track)
        return
      }
      case 'pingReq': {
        const { timestamp } = message.value
        const now = BigInt(Date.now())
        return this.send({ case: 'pongResp', value: { lastPingTimestamp: timestamp, timestamp: now } })
      }
      case 'leave':
        return this.room.leave(this, DisconnectReason.CLIENT_INITIATED)
    }
  }

  answer(offer: SessionDescription) {
    const { iceName, sections } = readOffer(offer.sdp)
    // A changed name means that the client has restarted ICE. The first offer has nothing to
    // compare with and restarts nothing.
    if (this.#iceName && iceName !== this.#iceName) this.#peer.restartIce()
    this.#iceName = iceName
    // Both must know the sections before writeAnswer asks below which track lies in which.
    this.publishing.follow(sections)
    this.subscribing.follow(sections)
    const { addresses, port, fingerprint } = this.room.port
    const sdp = writeAnswer(
      sections,
      section => {
        // Received tracks are looked for first, and name their codec by the second half of the
        // type: "video/vp9" gives "vp9". A section with no track on either side gets an empty
        // description.
        const incoming = this.publishing.trackIn(section)
        if (incoming) return { codec: incoming.info.mimeType.split('/')[1]! }
        const outgoing = this.subscribing.trackIn(section)
        if (!outgoing) return {}
        const { publisherId, info } = outgoing.track
        return { track: { source: outgoing.source, publisherId, id: info.sid } }
      },
      { ice: this.#peer.ice, fingerprint, addresses, port },
      ++this.#answers,
    )
    const midToTrackId = this.subscribing.places
    this.send({ case: 'answer', value: { type: 'answer', sdp, id: offer.id, midToTrackId } })
    // Comes after the answer is sent, so whatever it sets off follows the answer.
    this.subscribing.answered()
  }

  #hearFeedback(packet: Buffer) {
    // Clock reports name a source this member sends and go to publishing. The other kinds name an
    // outgoing source, and are ignored if subscribing does not know it.
    for (const feedback of readFeedback(packet)) {
      if (feedback.kind === 'clock') this.publishing.passOnClock(feedback.source, feedback.report)
      else if (feedback.kind === 'key frame') this.subscribing.from(feedback.source)?.askForKeyFrame()
      else this.subscribing.from(feedback.source)?.resend(feedback.numbers)
    }
  }
}
