/*
 * Keeps a record per stream and member, with the time of arrival, the reactions and whether the
 * member was on stage, and turns these records into lists and a summary. Events from Streams
 * create the records, and so does a reaction from somebody who has none yet. For reading, a record
 * is joined with the member's summary and with the time watched, which Visits works out. The
 * summary is computed anew at each call, so it follows the stream from live to ended.
 */
import type { World } from '../../world'
import { LiveChat } from './live_chat'
import { StreamGifts } from './stream_gifts'
import { type Stream, Streams, timeOf } from './streams'
import { Visits } from './visits'

interface Visitor {
  readonly memberId: string
  readonly cameAt: number
  reactions: number
  wasOnStage?: true
}

const mostTopViewers = 3
/**
 * Of six guests, a summary shows five and sets hasMoreGuests.
 */
const mostGuests = 5

/** Who came to each stream, and what is said of it afterwards. */
export class Turnout {
  /** By stream and member, the first to come first. */
  readonly #visitors = new Map<string, Map<string, Visitor>>()

  constructor(private readonly world: World) {
    world.part(Streams).news.on('came', (stream, memberId) => {
      // This has to come before #visitor, which creates the record: asked afterwards, it would
      // find every arrival known and announce nobody.
      if (this.#visitors.get(stream.id)?.has(memberId)) return
      this.#visitor(stream, memberId)
      this.announce(stream, memberId)
    })
    world.part(Streams).news.on('cameOnStage', (stream, memberId) => {
      // The flag is never taken back, which is how #guestIds still finds those who have left the
      // stage.
      this.#visitor(stream, memberId).wasOnStage = true
    })
    world.news.on('leaving', ({ id }) => {
      // Takes the member out of all streams at once, so their reactions no longer count in any
      // later summary.
      for (const each of this.#visitors.values()) each.delete(id)
    })
  }

  /**
   * Finds the record or creates it. The first call fixes cameAt, and later ones return the same
   * object, so callers can change it in place.
   */
  #visitor({ id }: Stream, memberId: string) {
    const visitors = this.#visitors.get(id) ?? new Map<string, Visitor>()
    this.#visitors.set(id, visitors)
    const visitor = visitors.get(memberId) ?? { memberId, cameAt: Date.now(), reactions: 0 }
    visitors.set(memberId, visitor)
    return visitor
  }

  /** Shows the arrival of a member over the picture, to everybody there: only once for each stream. */
  announce(stream: Stream, memberId: string) {
    const { members } = this.world
    const member = members.get(memberId)
    const arrival = { streamId: stream.id, user: members.summary(member) }
    const audience = this.world.part(Streams).audienceOf(stream)
    if (member.hasTavoPlus)
      audience.emit('live:premium-arrival', { ...arrival, effect: member.liveArrivalEffect })
    else audience.emit('live:arrival', arrival)
  }

  react(stream: Stream, memberId: string, count: number) {
    this.#visitor(stream, memberId).reactions += count
  }

  reactionsOf({ id }: Stream, memberId: string) {
    // Reading creates no record: somebody who never came has 0 reactions and stays out of the
    // visitors.
    return this.#visitors.get(id)?.get(memberId)?.reactions ?? 0
  }

  visitorsOf(stream: Stream) {
    return [...(this.#visitors.get(stream.id)?.values() ?? [])].map(visitor => this.#row(stream, visitor))
  }

  guestsOf(stream: Stream) {
    const visitors = this.#visitors.get(stream.id)
    // Stands in for the arrival of a guest without a record: the start of the stream, or its
    // creation if it has not started.
    const cameAt = stream.startedAt ?? stream.createdAt
    return this.#guestIds(stream).map(memberId =>
      this.#row(stream, visitors?.get(memberId) ?? { memberId, cameAt, reactions: 0 }),
    )
  }

  /** Whoever was on stage, also those who have left it. */
  #guestIds(stream: Stream) {
    const came = [...(this.#visitors.get(stream.id)?.values() ?? [])]
    const were = came.flatMap(({ memberId, wasOnStage }) => (wasOnStage ? memberId : []))
    // Present guests come first, and the Set drops repeats: guestIds a, b and former guests b, c
    // give a, b, c.
    return [...new Set([...stream.guestIds, ...were])]
  }

  #row(stream: Stream, { memberId, cameAt, reactions }: Visitor) {
    const { members } = this.world
    // Goes into the row only when above zero. That also leaves it out before the stream has
    // started, when the missing start makes the result NaN.
    const watchedMs = this.world.part(Visits).watchedMs(stream, memberId)
    return {
      id: memberId,
      user: members.summary(members.get(memberId)),
      reactions,
      ...(watchedMs > 0 && { watchedMs }),
      viewedAt: timeOf(cameAt),
    }
  }

  /** Who watched is for the host alone. */
  summary(stream: Stream, readerId: string) {
    const { members } = this.world
    const { id: streamId, hostId, title, startedAt, endedAt, crowd, peakViewers } = stream
    const guestIds = this.#guestIds(stream)
    // With a start but no end the status is LIVE, and without a start UNAVAILABLE; metrics are
    // null in both cases.
    const isReady = startedAt !== undefined && endedAt !== undefined
    const visitors = isReady ? this.visitorsOf(stream) : []
    // Of the crowd, nobody knows more than its size.
    const viewersComplete = isReady && crowd === 0
    const canSeeViewers = isReady && readerId === hostId
    // Reactions decide, and time watched breaks a tie: 5 reactions and 90 seconds go before 5
    // reactions and none. Sorting in place is fine here, because visitorsOf returns a new array,
    // and the metrics just count and add up.
    const mostActive = visitors.sort(
      (a, b) => b.reactions - a.reactions || (b.watchedMs ?? 0) - (a.watchedMs ?? 0),
    )
    return {
      streamId,
      host: members.summary(members.get(hostId)),
      title,
      ...{ startedAt: timeOf(startedAt), endedAt: timeOf(endedAt) },
      status: isReady ? 'READY' : startedAt ? 'LIVE' : 'UNAVAILABLE',
      metrics: isReady
        ? {
            ...(viewersComplete && { uniqueViewers: visitors.length }),
            peakViewers,
            reactions: visitors.reduce((sum, each) => sum + each.reactions, 0),
            messages: this.world.part(LiveChat).of(stream).length,
            gifts: this.world.part(StreamGifts).countOf(stream),
            durationMs: endedAt - startedAt,
          }
        : null,
      topViewers: canSeeViewers
        ? mostActive
            .slice(0, mostTopViewers)
            .map(({ user, reactions, watchedMs }) => ({ user, reactions, watchedMs }))
        : [],
      guests: members.summaries(guestIds.slice(0, mostGuests)),
      hasMoreGuests: guestIds.length > mostGuests,
      ...{ canSeeViewers, viewersComplete },
    }
  }
}
