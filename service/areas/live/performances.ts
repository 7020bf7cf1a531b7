import { fileURLToPath } from 'node:url'
import { talks } from '../../content/index'
import { MediaRooms } from '../../kit/media_rooms/media_rooms'
import type { World } from '../../world'
import type { Member } from '../people/members'
import { smallTalk } from './small_talk'
import { type Stream, Streams } from './streams'

/** In milliseconds: how long a recording goes on without anybody who watches. */
const patience = 30_000

const fileOf = (path: string) => fileURLToPath(new URL(`../../content/${path}`, import.meta.url))

/** The members who are always on air: a recording speaks for them, as long as somebody watches. */
export class Performances {
  readonly #ofMembers = new Set<Stream>()
  #audience: readonly Member[] = []
  /** Each with the time when somebody last began to watch. */
  readonly #running = new Map<Stream, number>()

  constructor(private readonly world: World) {}

  /** `friends`: those who are not on air talk in the chats of those who are. */
  add(streams: readonly Stream[], friends: readonly Member[]) {
    for (const each of streams) this.#ofMembers.add(each)
    this.#audience = friends.filter(({ id }) => !streams.some(({ hostId }) => hostId === id))
  }

  /** The recording that belongs to a stream. */
  talkOf(stream: Stream) {
    return talks.at([...this.#ofMembers].indexOf(stream) % talks.length)!
  }

  /** Begins the recording, since somebody is about to watch. */
  begin(stream: Stream) {
    if (!this.#ofMembers.has(stream)) return
    const isRunning = this.#running.has(stream)
    this.#running.set(stream, Date.now())
    if (isRunning) return
    const rooms = this.world.part(MediaRooms)
    const { id, hostId } = stream
    const token = rooms.token(id, hostId, ['camera', 'microphone'])
    void rooms.perform(token, fileOf(this.talkOf(stream).file), ['camera', 'microphone'])
    const stopTalking = smallTalk(this.world, stream, this.#audience)
    const rest = setInterval(() => {
      const isInRoom = rooms.passesTo(id).some(each => each.participant && each.member !== hostId)
      // Who watches from a playlist is in no room.
      const isWatched = isInRoom || this.world.part(Streams).audienceOf(stream).members.length > 0
      if (isWatched || Date.now() - this.#running.get(stream)! < patience) return
      clearInterval(rest)
      stopTalking()
      rooms.remove(id, hostId)
      this.#running.delete(stream)
    }, patience).unref()
  }
}
