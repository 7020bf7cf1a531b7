/*
 * Holds the participants of one room, one for each member, and spreads what happens to one of them
 * among the others. Newcomers get the tracks that are already there, and later tracks reach
 * everyone else through passOn. A timer that starts with the room steers what is sent and triggers
 * the reports to senders. Every departure runs through leave, and the last one stops the timer and
 * reports the room as empty.
 */
import type { EventEmitter } from 'node:events'
import { DisconnectReason, ParticipantInfo_State, type SessionDescription } from '@livekit/protocol'
import type { WebSocket } from 'ws'
import type { MediaPort } from './media_port'
import { Participant, server } from './participant'
import type { Pass, Source } from './pass'
import type { PublishedTrack } from './published_track'
import { makeId } from './publishing'

/** What is heard of all rooms. */
export interface RoomNews {
  joined: [room: string, member: string]
  left: [room: string, member: string]
  published: [room: string, member: string, source: Source]
  unpublished: [room: string, member: string, source: Source]
}

export interface Keeper {
  readonly news: EventEmitter<RoomNews>
  /** How long a place is kept for somebody whose line is gone. */
  readonly graceMs: number
}

/**
 * The other two periods count these ticks: senders get a report every 500 ms, and clients hear of
 * their quality every 2 seconds.
 */
const tickMs = 100
const reportTicks = 5
const qualityTicks = 20

/** Who is together, and what everyone is told about everyone. */
export class Room {
  readonly #participants = new Map<string, Participant>()
  readonly #id = makeId('RM_')
  readonly #timer = setInterval(() => this.#tick(), tickMs)
  #ticks = 0

  constructor(
    readonly name: string,
    readonly port: MediaPort,
    readonly keeper: Keeper,
    private readonly emptied: () => void,
  ) {}

  get everyone(): Participant[] {
    return [...this.#participants.values()]
  }

  admit(pass: Pass): Participant {
    const previous = this.#participants.get(pass.member)
    const participant = new Participant(this, pass)
    // Comes before the old device of this member goes, or a room with nobody else would end.
    this.#participants.set(pass.member, participant)
    // The map already holds the new device here, so leave neither removes it nor finds the room
    // empty.
    if (previous) this.dismiss(previous, DisconnectReason.DUPLICATE_IDENTITY)
    return participant
  }

  join(pass: Pass, offer: SessionDescription | undefined, socket: WebSocket) {
    const participant = this.admit(pass)
    participant.attach(socket)
    participant.send({
      case: 'join',
      value: {
        room: { name: this.name, sid: this.#id },
        participant: participant.info(),
        otherParticipants: this.#others(participant).map(each => each.info()),
        serverVersion: server.version,
        serverInfo: server,
        fastPublish: true,
        pingInterval: 5,
        pingTimeout: 15,
      },
    })
    // Only tracks published so far are added here; those that come later arrive through passOn.
    for (const track of this.tracksFor(participant)) participant.subscribing.add(track)
    if (offer) participant.answer(offer)
  }

  #others(participant: Participant) {
    return this.everyone.filter(each => each !== participant)
  }

  tracksFor(participant: Participant): PublishedTrack[] {
    return this.#others(participant).flatMap(each => [...each.publishing.tracks.values()])
  }

  passOn(publisher: Participant, track: PublishedTrack, isThere: boolean) {
    // The publisher is left out, so nobody gets their own picture or sound back.
    for (const each of this.#others(publisher)) each.subscribing[isThere ? 'add' : 'remove'](track)
    // For somebody who is gone, leave sends the last update itself, with the state and the reason
    // in it.
    if (!publisher.isGone) this.announce(publisher)
    const { member } = publisher.pass
    this.keeper.news.emit(isThere ? 'published' : 'unpublished', this.name, member, track.source)
  }

  /** Tells everyone in the room, this participant too, how it stands with them. */
  announce(participant: Participant) {
    const participants = [participant.info()]
    for (const each of this.everyone) each.send({ case: 'update', value: { participants } })
  }

  dismiss(participant: Participant, reason: DisconnectReason) {
    participant.sayGoodbye(reason)
    this.leave(participant, reason)
  }

  leave(participant: Participant, reason: DisconnectReason) {
    // Makes a second call harmless, so that a departure is not told twice.
    if (participant.isGone) return
    const { member } = participant.pass
    // When a new device has taken the place, the entry belongs to that one and has to stay.
    if (this.#participants.get(member) === participant) this.#participants.delete(member)
    participant.close()
    const gone = participant.info()
    gone.state = ParticipantInfo_State.DISCONNECTED
    gone.disconnectReason = reason
    // Compares members and not participants: a new device of the same member must not hear that
    // its own member has gone.
    for (const each of this.everyone)
      if (each.pass.member !== member) each.send({ case: 'update', value: { participants: [gone] } })
    this.keeper.news.emit('left', this.name, member)
    // Whoever is left keeps the room and its timer running. Without the stop below, an empty room
    // would go on ticking.
    if (this.#participants.size > 0) return
    clearInterval(this.#timer)
    this.emptied()
  }

  close() {
    // A copy, since leave takes entries out of the map while the loops run. The last leave also
    // ends the room.
    const all = this.everyone
    // All at once: nobody is to see the others leave first.
    for (const each of all) each.sayGoodbye(DisconnectReason.ROOM_DELETED)
    for (const each of all) this.leave(each, DisconnectReason.ROOM_DELETED)
  }

  #tick() {
    this.#ticks++
    // One list serves the whole tick, so the quality updates below go to the same participants
    // that they describe.
    const all = this.everyone
    for (const { subscribing, publishing } of all) {
      subscribing.steer()
      publishing.askAgain()
      if (this.#ticks % reportTicks === 0) publishing.report()
    }
    // A client that never hears of its quality asks for the smallest picture.
    if (this.#ticks % qualityTicks > 0) return
    const updates = all.map(({ id, quality }) => ({ participantSid: id, quality, score: 5 }))
    for (const each of all) each.send({ case: 'connectionQuality', value: { updates } })
  }
}
