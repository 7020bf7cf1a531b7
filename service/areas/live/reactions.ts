/*
 * Gathers taps into windows of one second, so that an audience gets one message per window and not
 * one per tap. A message is checked, its stream is looked up for the sender, and react adds the
 * count to Turnout and to the open window. The first tap opens a window and starts its timer, and
 * the timer closes it and sends the sums.
 */
import { expect, integer, object, oneOf, uuid } from '../../kit/checks'
import type { World } from '../../world'
import { type Stream, Streams, timeOf } from './streams'
import { Turnout } from './turnout'

export const reactions = ['HEART', 'FIRE', 'LAUGH', 'WOW', 'CLAP', 'ROMA_FLAG'] as const
export const premiumReactions = ['ROSE', 'COIN', 'SPARKLES', 'MUSIC'] as const
export const anyReaction = oneOf(...reactions, ...premiumReactions)
type Reaction = ReturnType<typeof anyReaction>

type Counts = Partial<Record<Reaction, number>>

const isPremium = (reaction: Reaction) => premiumReactions.some(each => each === reaction)

/** The most taps of which one message may tell. */
export const mostTaps = 20
/** In milliseconds. */
const windowLength = 1_000

/** Counts all taps within a second, and tells everybody in the stream at its end. */
export class Reactions {
  /** By stream, while a window is open. */
  readonly #counts = new Map<string, Counts>()

  constructor(private readonly world: World) {}

  react(stream: Stream, memberId: string, reaction: Reaction, count: number) {
    // Such taps are dropped silently and before anything is counted, so they reach neither Turnout
    // nor the window.
    if (stream.endedAt || (isPremium(reaction) && !this.world.members.get(memberId).hasTavoPlus)) return
    // The host's own taps are in the sums that all see, but not in the turnout of viewers.
    if (memberId !== stream.hostId) this.world.part(Turnout).react(stream, memberId, count)
    const counts = this.#counts.get(stream.id) ?? this.#open(stream)
    counts[reaction] = (counts[reaction] ?? 0) + count
  }

  /**
   * The map, the timer and the caller share this one object, so taps added after this returns are
   * still in what the timer sends.
   */
  #open(stream: Stream) {
    const counts: Counts = {}
    const startedAt = Date.now()
    this.#counts.set(stream.id, counts)
    setTimeout(() => {
      // Taken out before the sums are sent, so the next tap opens a fresh window with its own
      // batchId. A quiet stream has no timer running.
      this.#counts.delete(stream.id)
      this.world
        .part(Streams)
        .audienceOf(stream)
        .emit('live:reactions', {
          ...{ streamId: stream.id, batchId: crypto.randomUUID(), counts },
          windowStartedAt: timeOf(startedAt),
          windowEndedAt: timeOf(Date.now()),
        })
    }, windowLength).unref()
    return counts
  }
}

const tapChecks = object({ streamId: uuid, reaction: anyReaction, count: integer(1, mostTaps) })

export function hearReactions(world: World) {
  world.realtime.on('live:react', ({ memberId }, payload) => {
    const { streamId, reaction, count } = expect(tapChecks, payload)
    world.part(Reactions).react(world.part(Streams).seenBy(memberId, streamId), memberId, reaction, count)
  })
}
