import { MediaRooms } from '../../kit/media_rooms/media_rooms'
import { Refusal } from '../../kit/refusal'
import type { World } from '../../world'
import type { Holder } from '../accounts/logins'
import { type Stream, Streams } from './streams'

/** Who watches, in the media room by one device each. */
export class Audience {
  readonly #rooms: MediaRooms
  readonly #streams: Streams
  /** By stream and member: the login that came last. */
  readonly #devices = new Map<string, string>()

  constructor(private readonly world: World) {
    this.#rooms = world.part(MediaRooms)
    this.#streams = world.part(Streams)
    world.news.on('blocked', (...both) => {
      for (const [hostId, viewerId] of [both, both.toReversed()] as [string, string][]) {
        const stream = this.#streams.runningOf(hostId)
        if (stream) this.#turnOut(stream, viewerId)
      }
    })
  }

  /** `back`: after a loss. Somebody who has gone on at another device meanwhile is not torn away from there. */
  join({ memberId, loginId }: Holder, stream: Stream, { back }: { back: boolean }) {
    if (stream.endedAt) throw new Refusal(409, 'stream_ended')
    if (!stream.startedAt) throw new Refusal(409, 'live_media_not_ready')
    const place = `${stream.id} ${memberId}`
    if (back && (this.#devices.get(place) ?? loginId) !== loginId) throw new Refusal(409, 'live_elsewhere')
    this.#devices.set(place, loginId)
    const token = this.#rooms.token(stream.id, memberId, [])
    return { url: this.#rooms.url, token, connectionId: null, replacing: false }
  }

  #turnOut(stream: Stream, memberId: string) {
    this.#rooms.remove(stream.id, memberId)
    const audience = this.#streams.audienceOf(stream)
    for (const line of audience.linesOf(memberId)) audience.leave(line)
    this.world.realtime.emit(memberId, 'live:ended', { streamId: stream.id })
  }
}
