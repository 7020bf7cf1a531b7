/*
 * Keeps in memory what viewers have given to each stream and which gift is playing. A purchase
 * runs from buy through give, which adds the gift to the host's collection, credits the sender and
 * starts a timer for its end. It then passes to #raise, which sets the points and notes a new
 * level, and to #tell, which sends the new view to the audience and returns it as the buyer's
 * answer. The total of points lives on the stream as giftPoints, everything else in the state that
 * #of creates on first use.
 */
import { Chance } from '../../kit/random'
import { Refusal } from '../../kit/refusal'
import type { World } from '../../world'
import { type GiftName, gifts } from '../gifts/catalogue'
import { Collections } from '../gifts/collections'
import type { Member } from '../people/members'
import { pushStream } from './live_news'
import { type Stream, Streams, timeOf } from './streams'

interface Standing {
  readonly memberId: string
  readonly points: number
  readonly reachedAt: number
}

interface Playing {
  readonly id: string
  readonly startedAt: number
  readonly endsAt: number
  readonly item: object
}

/**
 * What is remembered of one stream, also after its end. The revision grows by one with each view
 * sent to the audience, not when somebody merely reads it. The milestone describes the last rise
 * in level; its senderId is null when no giver is known or the giver has left.
 */
interface GiftsOfStream {
  revision: number
  given: number
  /**
   * Sorted by #credit, with the best first. The ranking and the places in standingOf rely on this
   * order.
   */
  standings: readonly Standing[]
  playing: Playing | null
  milestone: { reachedAt: number; announceAt: number | null; senderId: string | null } | null
  /** By the id of the request: what was ordered, and what was answered. */
  readonly purchases: Map<string, { order: string; answer: object }>
}

interface Order {
  readonly definitionId: string
  readonly coinPrice: number
}

/**
 * Levels count the reached entries of giftLevels, so 4 stands for the fourth entry. The
 * announcement depends on an exact match, so this number has to agree with the length of that
 * list.
 */
const highest = 4

/** What viewers give while a stream runs. One gift plays at a time, and all together carry it from level to level. */
export class StreamGifts {
  /** How long a stream stays on the highest level before it is announced. */
  announcedAfterMs = 2 * 60_000
  readonly #streams: Streams
  readonly #all = new Map<string, GiftsOfStream>()

  constructor(private readonly world: World) {
    this.#streams = world.part(Streams)
    world.news.on('leaving', ({ id }) => {
      for (const each of this.#all.values()) {
        // A member who leaves drops out of the ranking, but the stream keeps the points they gave.
        each.standings = each.standings.filter(({ memberId }) => memberId !== id)
        if (each.milestone?.senderId === id) each.milestone.senderId = null
      }
    })
  }

  /** Takes the coins and gives the gift, or does neither. A request that comes again gets the same answer. */
  buy(stream: Stream, buyerId: string, requestId: string, { definitionId, coinPrice }: Order) {
    const { purchases } = this.#of(stream)
    const known = purchases.get(requestId)
    const order = [buyerId, definitionId, coinPrice].join()
    if (known && known.order !== order) throw new Refusal(409, 'gift_request_changed')
    // Comes before all other checks: a repeated request succeeds even if the coins are spent or
    // the stream has ended since.
    if (known) return known.answer
    const gift = gifts.find(({ name }) => name === definitionId)
    // A gift without a price, or with a price of 0, cannot be bought.
    if (!gift?.coinPrice || buyerId === stream.hostId) throw new Refusal(409, 'gift_unavailable')
    if (gift.coinPrice !== coinPrice) throw new Refusal(409, 'gift_price_changed')
    const buyer = this.world.members.get(buyerId)
    if (buyer.coins < coinPrice) throw new Refusal(409, 'insufficient_tavo_coins')
    // give throws when the stream is not live or a gift is playing, so it has to run before the
    // coins are taken. Nothing is awaited between the check of the balance and the deduction, so
    // two requests cannot spend the same coins.
    const answer = this.give(stream, gift.name, buyerId)
    buyer.coins -= coinPrice
    // Refusals are not stored, so a request that failed may be tried again with the same id.
    purchases.set(requestId, { order, answer })
    return answer
  }

  /**
   * A null senderId gives in nobody's name: the points count for the stream, but nobody is
   * credited in the ranking.
   */
  give(stream: Stream, name: GiftName, senderId: string | null) {
    if (!stream.startedAt || stream.endedAt) throw new Refusal(409, 'stream_not_live')
    const state = this.#of(stream)
    if (state.playing) throw new Refusal(409, 'live_gift_busy')
    const collections = this.world.part(Collections)
    const { coinPrice, durationMs } = gifts.find(each => each.name === name)!
    const entry = collections.give(stream.hostId, name, senderId)
    const startedAt = Date.now()
    const endsAt = startedAt + durationMs
    state.playing = { id: crypto.randomUUID(), startedAt, endsAt, item: collections.view(entry) }
    state.given++
    if (senderId) this.#credit(state, senderId, coinPrice ?? 0)
    // Frees the place for the next gift and tells the audience, whose last view still showed this
    // one.
    setTimeout(() => {
      state.playing = null
      this.#tell(stream)
    }, durationMs).unref()
    return this.#raise(stream, stream.giftPoints + (coinPrice ?? 0), senderId)
  }

  /** Raises a stream to this level, as if it had been given much. */
  promote(stream: Stream, level: number) {
    // Replaces the points instead of adding to them: level 1 takes the threshold at index 0, level
    // 4 the one at index 3.
    this.#raise(stream, this.world.config.rules.live.giftLevels[level - 1]!.points, null)
  }

  /** Shares what the stream has been given from the start among some people, for the ranking. */
  credit(stream: Stream, people: readonly Member[]) {
    const state = this.#of(stream)
    const chance = new Chance(stream.id)
    let left = stream.giftPoints
    const givers = chance.sample(
      people.filter(({ id }) => id !== stream.hostId),
      6,
    )
    for (const { id } of givers) {
      // Each giver gets about half of what is left, rounded up to tens, and the last one the rest.
      // With 1000 points and six givers that makes 500, 250, 130, 60, 30 and 30. The minimum stops
      // a small remainder from being exceeded: of 5 points left, 5 are given and not 10.
      const points = id === givers.at(-1)!.id ? left : Math.min(left, Math.ceil(left / 20) * 10)
      if (points === 0) return
      left -= points
      this.#credit(state, id, points)
      state.given++
    }
  }

  view(stream: Stream) {
    const { revision, playing, milestone } = this.#of(stream)
    const { members, config } = this.world
    const level = this.#streams.levelOf(stream)
    const canPromote = stream.visibility === 'PUBLIC'
    return {
      ...{ streamId: stream.id, recipientId: stream.hostId, revision, serverTime: timeOf(Date.now()) },
      progress: {
        ...{ points: stream.giftPoints, level, canPromote },
        next: (canPromote && config.rules.live.giftLevels[level]?.points) || null,
        milestone: milestone && {
          reachedAt: timeOf(milestone.reachedAt),
          announceAt: timeOf(milestone.announceAt),
          sender: milestone.senderId && members.summary(members.get(milestone.senderId)),
        },
      },
      active: playing && {
        ...playing,
        startedAt: timeOf(playing.startedAt),
        endsAt: timeOf(playing.endsAt),
      },
    }
  }

  /** The most generous first; of two alike, who was there earlier. */
  ranking(stream: Stream) {
    const { members } = this.world
    return this.#of(stream).standings.map(({ memberId, points, reachedAt }) => ({
      ...{ user: members.summary(members.get(memberId)), points, reachedAt: timeOf(reachedAt) },
    }))
  }

  standingOf(stream: Stream, memberId: string) {
    const { standings } = this.#of(stream)
    const index = standings.findIndex(each => each.memberId === memberId)
    const own = standings[index]
    // Covers members who gave nothing: their index is -1, and no element is found there.
    if (!own) return null
    const above = standings[index - 1]
    // One point more than the gap, since equal points would leave the other ahead. The first place
    // has nobody above and gets null.
    return { points: own.points, place: index + 1, nextPoints: above ? above.points - own.points + 1 : null }
  }

  countOf(stream: Stream) {
    return this.#of(stream).given
  }

  /** Whether another gift can be given now. */
  isFree(stream: Stream) {
    return !stream.endedAt && !this.#of(stream).playing
  }

  #of({ id }: Stream): GiftsOfStream {
    const known = this.#all.get(id)
    if (known) return known
    const none = {
      revision: 0,
      given: 0,
      standings: [],
      playing: null,
      milestone: null,
      purchases: new Map(),
    }
    this.#all.set(id, none)
    return none
  }

  /**
   * The time is renewed with every credit, so of two members with equal points the one who reached
   * that total earlier stands first.
   */
  #credit(state: GiftsOfStream, memberId: string, more: number) {
    const before = state.standings.find(each => each.memberId === memberId)
    const standing = { memberId, points: (before?.points ?? 0) + more, reachedAt: Date.now() }
    state.standings = [...state.standings.filter(each => each !== before), standing].sort(
      (a, b) => b.points - a.points || a.reachedAt - b.reachedAt,
    )
  }

  #raise(stream: Stream, points: number, senderId: string | null) {
    // Read before the points change, as levelOf works from giftPoints. A rise over several levels
    // at once leaves a single milestone, for the level reached.
    const before = this.#streams.levelOf(stream)
    stream.giftPoints = points
    const level = this.#streams.levelOf(stream)
    if (level > before) {
      const reachedAt = Date.now()
      const announceAt = level === highest ? reachedAt + this.announcedAfterMs : null
      this.#of(stream).milestone = { reachedAt, announceAt, senderId }
      if (announceAt) setTimeout(() => this.#announce(stream), this.announcedAfterMs).unref()
    }
    return this.#tell(stream)
  }

  /** Pushes the stream to all members, whether they follow the host or not. */
  #announce(stream: Stream) {
    // The stream may have ended while the announcement was waiting.
    if (stream.endedAt) return
    for (const { id } of this.world.members.all)
      if (id !== stream.hostId) pushStream(this.world, stream, id, { promotionLevel: `${highest}` })
  }

  #tell(stream: Stream) {
    // Raised before the view is built, so that the audience and the buyer get the new number.
    this.#of(stream).revision++
    const view = this.view(stream)
    this.#streams.audienceOf(stream).emit('live:gifts', view)
    return view
  }
}
