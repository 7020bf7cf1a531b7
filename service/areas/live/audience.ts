import { MediaRooms } from '../../kit/media_rooms/media_rooms'
import { Refusal } from '../../kit/refusal'
import type { World } from '../../world'
import type { Holder } from '../accounts/logins'
import { Performances } from './performances'
import { Playlists } from './playlists'
import { nameInRoom, Stages } from './stages'
import { type Stream, Streams } from './streams'

/** From so many viewers on, newcomers watch from a playlist, not in the media room. */
const crowded = 50

/** Who watches each stream. In the media room, a member has one device at a time. */
export class Audience {
  /** How newcomers watch, as the controls want it; undefined: it depends on the size of the audience. */
  playback: 'webrtc' | 'hls' | undefined
  readonly #rooms: MediaRooms
  readonly #streams: Streams
  readonly #stages: Stages
  /** By stream and member: the device that came last. Devices on stage are not among them. */
  readonly #devices = new Map<string, Holder>()

  constructor(private readonly world: World) {
    this.#rooms = world.part(MediaRooms)
    this.#streams = world.part(Streams)
    this.#stages = world.part(Stages)
    world.news.on('blocked', (...both) => {
      for (const [hostId, viewerId] of [both, both.toReversed()] as [string, string][]) {
        const stream = this.#streams.runningOf(hostId)
        if (!stream) continue
        this.turnOut(stream, viewerId)
        world.realtime.emit(viewerId, 'live:ended', { streamId: stream.id })
      }
    })
  }

  /** `back`: the device returns after a loss. If its member has gone on at another one, that one keeps its place. */
  join(viewer: Holder, stream: Stream, how: { back: boolean }) {
    if (stream.endedAt) throw new Refusal(409, 'stream_ended')
    if (!stream.startedAt) throw new Refusal(409, 'live_media_not_ready')
    this.world.part(Performances).begin(stream)
    const isCrowded = this.#streams.viewersOf(stream) >= crowded
    const kind = this.playback ?? (isCrowded ? 'hls' : 'webrtc')
    // Whoever is on stage must be heard, so they always come into the media room.
    const onAir = this.#stages.standingOf(stream, viewer) === 'ON_AIR'
    if (kind === 'hls' && !onAir)
      return { playback: { kind, url: this.world.part(Playlists).addressOf(stream, viewer.memberId) }, onAir }
    if (!onAir) this.#moveTo(viewer, stream, how)
    const token = this.#rooms.token(stream.id, nameInRoom(viewer), this.#stages.sends(stream, viewer))
    const connection = { url: this.#rooms.url, token, connectionId: null, replacing: false }
    return { playback: { kind: 'webrtc', connection }, onAir }
  }

  #moveTo({ memberId, loginId }: Holder, stream: Stream, { back }: { back: boolean }) {
    const place = `${stream.id} ${memberId}`
    const before = this.#devices.get(place)
    const isOther = before && before.loginId !== loginId
    if (isOther && back) throw new Refusal(409, 'live_elsewhere')
    this.#devices.set(place, { memberId, loginId })
    if (isOther && this.#stages.standingOf(stream, before) !== 'ON_AIR')
      this.#rooms.replace(stream.id, nameInRoom(before))
  }

  /** Removes all devices of somebody who may not watch the stream any more. */
  turnOut(stream: Stream, memberId: string) {
    this.#streams.news.emit('turnedOut', stream, memberId)
    for (const { member } of this.#rooms.passesTo(stream.id))
      if (member.startsWith(`${memberId}:`)) this.#rooms.remove(stream.id, member)
    const audience = this.#streams.audienceOf(stream)
    for (const line of audience.linesOf(memberId)) audience.leave(line)
  }
}
