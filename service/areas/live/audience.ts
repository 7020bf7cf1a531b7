import { MediaRooms } from '../../kit/media_rooms/media_rooms'
import { Refusal } from '../../kit/refusal'
import type { World } from '../../world'
import type { Holder } from '../accounts/logins'
import { Performances } from './performances'
import { Playlists } from './playlists'
import { type Stream, Streams } from './streams'

/** From so many viewers on, whoever comes watches from a playlist. */
const crowded = 50

/** Who watches, in the media room by one device each. */
export class Audience {
  /** How everybody watches who comes from now on; undefined: as the crowd has it. */
  playback: 'webrtc' | 'hls' | undefined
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
  join(viewer: Holder, stream: Stream, how: { back: boolean }) {
    if (stream.endedAt) throw new Refusal(409, 'stream_ended')
    if (!stream.startedAt) throw new Refusal(409, 'live_media_not_ready')
    this.world.part(Performances).begin(stream)
    const isCrowded = this.#streams.viewersOf(stream) >= crowded
    const kind = this.playback ?? (isCrowded ? 'hls' : 'webrtc')
    // On stage one must be heard.
    if (kind === 'hls' && !stream.guestIds.includes(viewer.memberId))
      return { kind, url: this.world.part(Playlists).addressOf(stream) }
    return { kind: 'webrtc', connection: this.#enter(viewer, stream, how) }
  }

  #enter({ memberId, loginId }: Holder, stream: Stream, { back }: { back: boolean }) {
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
