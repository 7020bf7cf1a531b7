import { fileURLToPath } from 'node:url'
import { talks } from '../../content/index'
import { MediaRooms } from '../../kit/media_rooms/media_rooms'
import type { World } from '../../world'
import type { Member } from '../people/members'
import { smallTalk } from './small_talk'
import { type Stream, Streams } from './streams'

const fileOf = (path: string) => fileURLToPath(new URL(`../../content/${path}`, import.meta.url))

/** The members who are always on air: a recording speaks for them, as long as somebody watches. */
export class Performances {
  readonly #ofMembers = new Set<Stream>()
  #audience: readonly Member[] = []
  readonly #running = new Set<Stream>()

  constructor(private readonly world: World) {}

  /** `friends`: those who are not on air talk in the chats of those who are. */
  add(streams: readonly Stream[], friends: readonly Member[]) {
    for (const each of streams) this.#ofMembers.add(each)
    this.#audience = friends.filter(({ id }) => !streams.some(({ hostId }) => hostId === id))
  }

  /** What is shown of a stream where no camera can be. */
  talkOf(stream: Stream) {
    return talks.at([...this.#ofMembers].indexOf(stream) % talks.length)!
  }

  begin(stream: Stream) {
    if (!this.#ofMembers.has(stream) || this.#running.has(stream)) return
    this.#running.add(stream)
    const rooms = this.world.part(MediaRooms)
    const { id, hostId } = stream
    const token = rooms.token(id, hostId, ['camera', 'microphone'])
    void rooms.perform(token, fileOf(this.talkOf(stream).file), ['camera', 'microphone'])
    const stopTalking = smallTalk(this.world, stream, this.#audience)
    const rest = setInterval(() => {
      if (this.world.part(Streams).audienceOf(stream).members.length > 0 && !stream.endedAt) return
      clearInterval(rest)
      stopTalking()
      rooms.remove(id, hostId)
      this.#running.delete(stream)
    }, 30_000).unref()
  }
}
