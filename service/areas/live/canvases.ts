/*
 * Keeps the words over each stream's picture in memory and decides who may change them. A change
 * passes its checks, builds a new list of layers and hands it to `#become`, which raises the
 * revision, tells the audience and returns the new view. Two revisions keep people from
 * overwriting what they have not seen: saving and removing compare that of the layer, moving
 * compares that of the canvas.
 */
import { datedId } from '../../kit/random'
import { Refusal } from '../../kit/refusal'
import type { World } from '../../world'
import { LiveChat } from './live_chat'
import { Order } from './order'
import { type Stream, Streams } from './streams'

/** Words on the picture. Places and sizes are shares of the picture, which is 9 to 16; the angle is in radians. */
export interface Words {
  readonly kind: 'TEXT'
  readonly text: string
  readonly color: string
  readonly background: boolean
  readonly fontSize: number
  readonly x: number
  readonly y: number
  readonly width: number
  readonly rotation: number
}

/**
 * Replaced by a new object on each save, not altered, so layers can be told apart by identity
 * while a list is rebuilt.
 */
interface Layer {
  readonly id: string
  readonly ownerId: string
  /** Grows with each change of the layer. */
  readonly revision: number
  readonly content: Words
}

interface Canvas {
  /**
   * Grows by one with each change, be it new words, an edit, a removal or a move.
   */
  readonly revision: number
  /** The lowest first. */
  readonly layers: readonly Layer[]
}

/**
 * Streams without an entry can share this one, because lists are replaced and not filled in place.
 * The first save turns revision 0 into 1.
 */
const empty: Canvas = { revision: 0, layers: [] }

const changed = () => new Refusal(409, 'live_canvas_changed')

/** The words that hosts and their guests put over the picture of a stream. */
export class Canvases {
  /** By stream. */
  readonly #all = new Map<string, Canvas>()
  readonly #streams: Streams

  constructor(private readonly world: World) {
    this.#streams = world.part(Streams)
    world.news.on('leaving', ({ id }) => {
      // Setting a key that the map already has does not disturb this loop. Canvases on which the
      // member wrote nothing keep their revision, and their audience hears nothing.
      for (const streamId of this.#all.keys()) {
        const stream = this.#streams.find(streamId)
        const { layers } = this.#all.get(streamId)!
        const left = layers.filter(({ ownerId }) => ownerId !== id)
        if (stream && left.length < layers.length) this.#become(stream, left)
      }
    })
  }

  view(stream: Stream) {
    const { revision, layers: elements } = this.#of(stream)
    return { streamId: stream.id, revision, elements }
  }

  /** Puts up the words of members who are always on air. */
  write(stream: Stream, all: readonly Words[]) {
    // The layers start at revision 1, as if the host had saved each of them once, so they can be
    // edited like others. Whatever the stream had before is replaced, and no news goes out.
    const layers = all.map(content => ({
      id: datedId(stream.createdAt),
      ownerId: stream.hostId,
      revision: 1,
      content,
    }))
    this.#all.set(stream.id, { revision: 1, layers })
  }

  /** `expectedRevision`: 0 for new words. */
  save(stream: Stream, memberId: string, id: string, expectedRevision: number, content: Words) {
    this.#checkWriter(stream, memberId)
    const { layers } = this.#of(stream)
    const before = layers.find(each => each.id === id)
    // The writer was editing words that somebody has removed meanwhile. A refusal keeps the save
    // from bringing them back.
    if (!before && expectedRevision > 0) throw new Refusal(404, 'not_found')
    if (before && before.ownerId !== memberId) throw new Refusal(403, 'forbidden')
    // Missing words count as revision 0, so one comparison serves both cases: new words need 0,
    // and a second save with 0 under the same id fails because the layer is already at 1.
    if ((before?.revision ?? 0) !== expectedRevision) throw changed()
    const next = { id, ownerId: memberId, revision: expectedRevision + 1, content }
    // Edited words keep their place in the order. The limits below do not concern them, since the
    // number of layers stays the same.
    if (before) return this.#become(stream, layers.with(layers.indexOf(before), next))
    const { maxElements, perUser } = this.world.config.rules.live.canvas
    // Counted before adding: with a limit of 5, a member who has 4 may add one more, and a member
    // who has 5 may not.
    if (layers.filter(({ ownerId }) => ownerId === memberId).length >= perUser)
      throw new Refusal(409, 'live_canvas_limit')
    if (layers.length >= maxElements) throw new Refusal(409, 'live_canvas_capacity')
    return this.#become(stream, [...layers, next])
  }

  /** Whoever keeps order in the stream may also remove the words of others. */
  remove(stream: Stream, memberId: string, id: string, expectedRevision: number) {
    // Only the end of the stream is checked here, not the right to write. Owners who are muted or
    // have left the stage can still take their own words down.
    requireRunning(stream)
    const layer = this.#find(stream, id)
    const isKeeper = this.world.part(Order).isKeptBy(memberId, stream)
    if (layer.ownerId !== memberId && !isKeeper) throw new Refusal(403, 'forbidden')
    // Keeps a moderator from removing words that were rewritten after they were read.
    if (layer.revision !== expectedRevision) throw changed()
    return this.#become(
      stream,
      this.#of(stream).layers.filter(each => each !== layer),
    )
  }

  /** `expectedRevision`: that of the whole canvas, not of the layer. */
  move(stream: Stream, memberId: string, id: string, expectedRevision: number, position: number) {
    this.#checkWriter(stream, memberId)
    const layer = this.#find(stream, id)
    if (layer.ownerId !== memberId) throw new Refusal(403, 'forbidden')
    const { revision, layers } = this.#of(stream)
    // A position makes sense only in the order that the client saw, so any change of the canvas
    // since then refuses the move.
    if (revision !== expectedRevision) throw changed()
    const others = layers.filter(each => each !== layer)
    // The position counts among the other layers: with a, b, c, moving a to 1 leaves b, c and
    // gives b, a, c.
    return this.#become(stream, others.toSpliced(position, 0, layer))
  }

  #of({ id }: Stream) {
    return this.#all.get(id) ?? empty
  }

  #find(stream: Stream, id: string) {
    const layer = this.#of(stream).layers.find(each => each.id === id)
    if (!layer) throw new Refusal(404, 'not_found')
    return layer
  }

  #checkWriter(stream: Stream, memberId: string) {
    requireRunning(stream)
    // Looked up at each change, so a guest's right to write ends together with the place on stage.
    if (stream.hostId !== memberId && !stream.guestIds.includes(memberId)) throw new Refusal(403, 'forbidden')
    if (this.world.part(LiveChat).muteOf(stream, memberId)) throw new Refusal(409, 'live_muted')
  }

  #become(stream: Stream, layers: readonly Layer[]) {
    // The map is set first because `view` reads from it. The audience gets the whole canvas, so
    // whoever missed earlier news is up to date again with the next.
    this.#all.set(stream.id, { revision: this.#of(stream).revision + 1, layers })
    const view = this.view(stream)
    this.#streams.audienceOf(stream).emit('live:canvas', view)
    return view
  }
}

function requireRunning({ endedAt }: Stream) {
  if (endedAt) throw new Refusal(409, 'stream_ended')
}
