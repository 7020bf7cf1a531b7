/*
 * Keeps the queue of viewers who want to stand beside a host, and the guests who already do. A
 * request enters through ask and leaves through accept, decline or withdraw; accept hands it to
 * seat, which starts a timer, grants the device its camera and microphone and tells the audience.
 * From then on the guest's device must keep calling heartbeat, or takeOff removes it. The guest
 * list that others read is stream.guestIds, while the seat holds the device, the mute flag and the
 * timer; seat and takeOff change both together. Logins that end, members turned out and streams
 * that end clean up through events.
 */
import { MediaRooms } from '../../kit/media_rooms/media_rooms'
import { Refusal } from '../../kit/refusal'
import type { World } from '../../world'
import type { Holder } from '../accounts/logins'
import { type Stream, Streams } from './streams'

/** The place of a guest beside the host. It belongs to the device on which the guest has asked or accepted. */
interface Seat extends Holder {
  readonly joinedAt: number
  isMuted: boolean
  patience?: NodeJS.Timeout
}

interface Stage {
  /** Who wants to come on stage, by member, the first to ask first. */
  readonly asks: Map<string, Holder>
  /**
   * By member, so that a member holds at most one seat, whatever the number of their devices.
   */
  readonly seats: Map<string, Seat>
  /** True while viewers cannot ask to come on stage. */
  isClosed: boolean
}

/**
 * With a heartbeat interval of 10 seconds the timer runs for 35: the beats at 10, 20 and 30 may
 * fail to come before the guest goes, and the half leaves the third one time to be late.
 */
const missingBeats = 3.5

/** How a device of somebody in the audience is called in the media room. */
export const nameInRoom = ({ memberId, loginId }: Holder) => `${memberId}:${loginId}`

/** Who stands beside each host, and who wants to. */
export class Stages {
  /** How many guests have room beside each host. */
  seats = 2
  readonly #stages = new Map<Stream, Stage>()
  readonly #streams: Streams
  readonly #rooms: MediaRooms

  constructor(private readonly world: World) {
    this.#streams = world.part(Streams)
    this.#rooms = world.part(MediaRooms)
    // The login is compared because the member may have asked or be on air with another device,
    // which then keeps its place.
    world.news.on('loginEnded', ({ memberId, loginId }) => {
      for (const [stream, { asks, seats }] of this.#stages) {
        if (asks.get(memberId)?.loginId === loginId) this.withdraw(stream, memberId)
        if (seats.get(memberId)?.loginId === loginId) this.takeOff(stream, memberId)
      }
    })
    this.#streams.news.on('turnedOut', (stream, memberId) => {
      this.withdraw(stream, memberId)
      this.takeOff(stream, memberId)
    })
    // endedAt is already set when this event comes, so takeOff would do nothing here. The timers
    // are cleared by hand, and guestIds stays as it was at the end.
    this.#streams.news.on('ended', stream => {
      for (const { patience } of this.#of(stream).seats.values()) clearTimeout(patience)
      this.#stages.delete(stream)
    })
  }

  /**
   * After the end of a stream this returns an empty stage without storing it. Readers still get an
   * answer, and the entry that the 'ended' listener removed does not come back.
   */
  #of(stream: Stream): Stage {
    const stage = this.#stages.get(stream) ?? { asks: new Map(), seats: new Map(), isClosed: false }
    if (!stream.endedAt) this.#stages.set(stream, stage)
    return stage
  }

  asksOf(stream: Stream) {
    return [...this.#of(stream).asks.keys()]
  }

  isClosed(stream: Stream) {
    return this.#of(stream).isClosed
  }

  setClosed(stream: Stream, isClosed: boolean) {
    this.#of(stream).isClosed = isClosed
  }

  mutedGuests(stream: Stream) {
    // flatMap drops the empty arrays, which leaves the ids of those who are muted.
    return [...this.#of(stream).seats].flatMap(([id, { isMuted }]) => (isMuted ? id : []))
  }

  /** Since when somebody stands there. */
  joinedAt(stream: Stream, memberId: string) {
    // Whoever has no seat, such as the host, counts from the start of the stream.
    return this.#of(stream).seats.get(memberId)?.joinedAt ?? stream.startedAt
  }

  /** How this device stands to the stage. While a guest is on air with one device, their others only watch. */
  standingOf(stream: Stream, { memberId, loginId }: Holder) {
    const { asks, seats } = this.#of(stream)
    if (seats.get(memberId)?.loginId === loginId) return 'ON_AIR'
    return asks.get(memberId)?.loginId === loginId ? 'ASKED' : 'NONE'
  }

  /**
   * Does not look at whether the member is a guest already; ask checks that itself.
   */
  mayAsk(stream: Stream, memberId: string) {
    const isOnAir = stream.startedAt !== undefined && !stream.endedAt
    return isOnAir && memberId !== stream.hostId && !this.isClosed(stream)
  }

  ask(stream: Stream, viewer: Holder) {
    // Comes before mayAsk, so that a stream that is not running is refused with 409 and its reason
    // instead of a plain 403.
    requireRunning(stream)
    const { memberId, loginId } = viewer
    if (!this.mayAsk(stream, memberId) || stream.guestIds.includes(memberId))
      throw new Refusal(403, 'forbidden')
    const { asks } = this.#of(stream)
    const before = asks.get(memberId)
    // A Map keeps the position of a key that is set again, so a member who asks from a second
    // device does not lose their place in the queue.
    asks.set(memberId, viewer)
    // The member had asked from another device, which need not wait any more.
    if (before && before.loginId !== loginId) this.#tell(before, 'live:guest:declined', stream)
    const { members, realtime } = this.world
    const user = members.summary(members.get(memberId))
    realtime.emit(stream.hostId, 'live:guest:asked', { streamId: stream.id, user })
  }

  withdraw(stream: Stream, memberId: string) {
    // Without a request there is nothing to report. This lets seat and the event listeners call
    // withdraw without checking first.
    if (!this.#of(stream).asks.delete(memberId)) return
    const news = { streamId: stream.id, userId: memberId }
    this.world.realtime.emit(stream.hostId, 'live:guest:ask-dropped', news)
  }

  accept(stream: Stream, memberId: string) {
    const asking = this.#of(stream).asks.get(memberId)
    // Both phones of a host may accept the same guest: the second time is no fault.
    if (asking) this.seat(stream, asking)
    else if (!stream.guestIds.includes(memberId)) throw new Refusal(404, 'not_found')
  }

  decline(stream: Stream, memberId: string) {
    // Read before withdraw deletes it, because the device to be told is known from the request
    // alone.
    const asking = this.#of(stream).asks.get(memberId)
    if (!asking) return
    this.withdraw(stream, memberId)
    this.#tell(asking, 'live:guest:declined', stream)
  }

  requireSeat(stream: Stream) {
    requireRunning(stream)
    if (stream.guestIds.length >= this.seats) throw new Refusal(409, 'guests_full')
  }

  seat(stream: Stream, guest: Holder) {
    // Comes first, so that a full stage leaves the request in the queue and the host can accept it
    // later.
    this.requireSeat(stream)
    const { memberId } = guest
    this.withdraw(stream, memberId)
    const seat: Seat = { ...guest, joinedAt: Date.now(), isMuted: false }
    // Has to be stored before #grant, which asks sends, and sends looks the seat up in this map.
    this.#of(stream).seats.set(memberId, seat)
    // Appends without looking for the member, so callers must not seat somebody who is in guestIds
    // already.
    stream.guestIds = [...stream.guestIds, memberId]
    this.#wait(stream, seat)
    this.#grant(stream, seat)
    this.world.realtime.emit(memberId, 'live:guest:on-air', { streamId: stream.id })
    this.#streams.news.emit('cameOnStage', stream, memberId)
    this.#announce(stream)
  }

  heartbeat(stream: Stream, { memberId, loginId }: Holder) {
    const seat = this.#of(stream).seats.get(memberId)
    if (!seat) throw new Refusal(409, 'guest_not_on_air')
    if (seat.loginId !== loginId) throw new Refusal(409, 'live_elsewhere')
    this.#wait(stream, seat)
  }

  #wait(stream: Stream, seat: Seat) {
    // At most one timer runs for a seat: a heartbeat replaces the old one instead of adding to it.
    clearTimeout(seat.patience)
    const patience = this.world.config.rules.live.heartbeatIntervalMs * missingBeats
    // unref keeps a waiting timer from holding the process open.
    seat.patience = setTimeout(() => this.takeOff(stream, seat.memberId), patience).unref()
  }

  setMuted(stream: Stream, memberId: string, isMuted: boolean) {
    const seat = this.#of(stream).seats.get(memberId)
    if (!seat) throw new Refusal(409, 'guest_not_on_air')
    seat.isMuted = isMuted
    this.#grant(stream, seat)
    this.#announceMicrophones(stream)
  }

  takeOff(stream: Stream, memberId: string) {
    // Makes a second call harmless, for example when a guest is turned out and their login ends as
    // well.
    if (stream.endedAt || !stream.guestIds.includes(memberId)) return
    stream.guestIds = stream.guestIds.filter(each => each !== memberId)
    const { seats } = this.#of(stream)
    const seat = seats.get(memberId)
    // Deleted before the announcements below, so that mutedGuests no longer names this guest.
    seats.delete(memberId)
    if (seat) {
      clearTimeout(seat.patience)
      this.#rooms.setGrant(stream.id, nameInRoom(seat), [])
      this.#tell(seat, 'live:guest:off-air', stream)
      if (seat.isMuted) this.#announceMicrophones(stream)
    }
    this.#announce(stream)
  }

  /** What a device of the audience may send. */
  sends(stream: Stream, { memberId, loginId }: Holder) {
    const seat = this.#of(stream).seats.get(memberId)
    // Another device of the same guest gets an empty list, as does anybody without a seat.
    if (seat?.loginId !== loginId) return []
    return seat.isMuted ? (['camera'] as const) : (['camera', 'microphone'] as const)
  }

  #grant(stream: Stream, seat: Seat) {
    this.#rooms.setGrant(stream.id, nameInRoom(seat), this.sends(stream, seat))
  }

  #tell({ memberId, loginId }: Holder, name: string, { id: streamId }: Stream) {
    // Reaches the connections of that one login; the member's other devices hear nothing.
    for (const line of this.world.realtime.linesOf(memberId))
      if (line.loginId === loginId) line.emit(name, { streamId })
  }

  #announce(stream: Stream) {
    const { id: streamId } = stream
    const { guests } = this.#streams.view(stream)
    this.#streams.audienceOf(stream).emit('live:guests', { streamId, guests })
  }

  #announceMicrophones(stream: Stream) {
    const news = { streamId: stream.id, mutedGuestIds: this.mutedGuests(stream) }
    this.#streams.audienceOf(stream).emit('live:guest-microphones', news)
  }
}

function requireRunning({ startedAt, endedAt }: Stream) {
  // Checked first, so that a stream that ended before it ever started is reported as ended.
  if (endedAt) throw new Refusal(409, 'stream_ended')
  if (!startedAt) throw new Refusal(409, 'stream_not_started')
}
