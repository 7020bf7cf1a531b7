import { datedId } from '../../kit/random'
import { Refusal } from '../../kit/refusal'
import type { World } from '../../world'
import { Sanctions } from '../moderation/sanctions'
import { Restrictions } from './restrictions'
import { type Stream, Streams, timeOf } from './streams'

interface Line {
  readonly id: string
  readonly authorId: string
  readonly text: string
  readonly createdAt: number
}

/** In milliseconds: `hurry` is too many lines in too short a time, `repeat` how soon the same line is refused. */
const hurry = { lines: 5, within: 5_000 }
const repeat = 30_000

/** What is said while a stream runs. */
export class LiveChat {
  /** Newest first. */
  readonly #lines = new Map<string, Line[]>()
  #last = 0

  constructor(private readonly world: World) {
    world.news.on('leaving', ({ id }) => {
      for (const [streamId, lines] of this.#lines)
        this.#lines.set(
          streamId,
          lines.filter(each => each.authorId !== id),
        )
    })
  }

  of({ id }: Stream): readonly Line[] {
    return this.#lines.get(id) ?? []
  }

  /** A line by its id, in whichever stream it was written, if this member may know of that stream. */
  find(viewerId: string, id: string) {
    const [streamId] = [...this.#lines].find(([, lines]) => lines.some(each => each.id === id)) ?? []
    const stream = this.world.part(Streams).knownTo(viewerId, streamId ?? '')
    return { stream, line: this.of(stream).find(each => each.id === id)! }
  }

  remove(stream: Stream, line: Line) {
    this.#lines.set(
      stream.id,
      this.of(stream).filter(each => each !== line),
    )
    const deleted = { streamId: stream.id, messageId: line.id }
    this.world.part(Streams).audienceOf(stream).emit('live:chat:deleted', deleted)
  }

  restore(stream: Stream, line: Line) {
    this.#lines.set(
      stream.id,
      [...this.of(stream), line].sort((a, b) => (a.id < b.id ? 1 : -1)),
    )
  }

  /** How long a member is muted by the staff or in this stream, whichever lasts longer. */
  muteOf(stream: Stream, memberId: string) {
    const ends = [
      this.world.part(Sanctions).longest(memberId, 'MUTE')?.expiresAt,
      this.world.part(Restrictions).find(stream, memberId, 'MUTE')?.until,
    ].filter(each => each !== undefined)
    if (ends.length === 0) return null
    return { until: timeOf(ends.includes(null) ? null : Math.max(...ends.map(Number))) }
  }

  say(stream: Stream, authorId: string, text: string) {
    if (stream.endedAt) throw new Refusal(409, 'stream_ended')
    this.world.part(Sanctions).check(authorId, 'MUTE')
    if (this.muteOf(stream, authorId)) throw new Refusal(409, 'live_muted')
    const own = this.of(stream).filter(each => each.authorId === authorId)
    const age = (line: Line | undefined) => (line ? Date.now() - line.createdAt : Number.POSITIVE_INFINITY)
    if (age(own[hurry.lines - 1]) < hurry.within) throw new Refusal(409, 'chat_too_fast')
    if (own[0]?.text === text && age(own[0]) < repeat) throw new Refusal(409, 'chat_repeat')
    return this.put(stream, authorId, text)
  }

  put(stream: Stream, authorId: string, text: string) {
    // Two lines of one moment keep their order.
    this.#last = Math.max(Date.now(), this.#last + 1)
    const line = { id: datedId(this.#last), authorId, text, createdAt: Date.now() }
    this.#lines.set(stream.id, [line, ...this.of(stream)])
    const message = this.view(stream, line)
    this.world.part(Streams).audienceOf(stream).emit('live:chat', { message })
    return message
  }

  view({ id: streamId }: Stream, { id, authorId, text, createdAt }: Line) {
    const { members } = this.world
    const author = members.summary(members.get(authorId))
    return { id, streamId, author, text, createdAt: new Date(createdAt).toISOString() }
  }
}
