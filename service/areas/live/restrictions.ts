import type { World } from '../../world'

export interface Restriction {
  /** May not write in the chat, or not watch. */
  readonly kind: 'MUTE' | 'BAN'
  readonly memberId: string
  /** The id of a stream, or that of a host, whose streams are then all meant. */
  readonly placeId: string
  /** null: for good. */
  readonly until: number | null
}

export interface Place {
  readonly id: string
  readonly hostId: string
}

/** The place that stands for all streams of this host. */
export const allOf = (hostId: string): Place => ({ id: hostId, hostId })

const isSame = (one: Restriction, other: Restriction) =>
  one.kind === other.kind && one.memberId === other.memberId && one.placeId === other.placeId

/** What members may not do in streams, as hosts and their moderators have it. */
export class Restrictions {
  /** The latest first. */
  #all: readonly Restriction[] = []

  constructor(world: World) {
    world.news.on('leaving', ({ id }) => {
      this.#all = this.#all.filter(({ memberId, placeId }) => memberId !== id && placeId !== id)
    })
  }

  /** All restrictions that are in force at this place. */
  in({ id, hostId }: Place): Restriction[] {
    return this.#all.filter(
      ({ placeId, until }) =>
        (placeId === id || placeId === hostId) && (until === null || until > Date.now()),
    )
  }

  find(place: Place, memberId: string, kind: Restriction['kind']) {
    return this.in(place).find(each => each.kind === kind && each.memberId === memberId)
  }

  put(restriction: Restriction) {
    this.lift(restriction)
    this.#all = [restriction, ...this.#all]
  }

  lift(restriction: Restriction) {
    this.#all = this.#all.filter(each => !isSame(each, restriction))
  }
}
