import { FormatError } from '@/core/json'
import { after } from '@/platform/time/timers'
import type { MediaRenewals } from '../data/media_renewals'

type Media = Awaited<ReturnType<MediaRenewals['renew']>>

interface SupplyNeeds<K extends Media['kind']> {
  readonly id: string
  readonly kind: K
  readonly renewals: Pick<MediaRenewals, 'renew'>
  /** Goes on from a new address at this place, in seconds. */
  readonly load: (renewed: Extract<Media, { kind: K }>, place: number) => void
  /** `why`: there was no new address. Without it, a new one has not helped. */
  readonly fail: (why?: unknown) => void
}

/** In milliseconds. A download that has stopped does not go on by itself. */
const patience = 15_000

/**
 * Keeps a video or a voice note coming while it plays. Signed addresses stop working, and downloads stand still: then it
 * goes on from a new address, where it was. A second time at the same place, that is of no use.
 */
export class MediaSupply<K extends Media['kind']> {
  #isOver = false
  #isRenewing = false
  #renewedAt: number | undefined
  #standsAt: number | undefined
  #stopWaiting = () => {}

  constructor(private readonly needs: SupplyNeeds<K>) {}

  /** Called whenever the player has changed. `place`: in seconds. */
  watch(player: { place: number; isMeantToMove: boolean; hasProblem: boolean }) {
    const { place, isMeantToMove, hasProblem } = player
    if (this.#isRenewing) return
    if (hasProblem) return void this.#renew(place)
    if (isMeantToMove && this.#standsAt === place) return
    this.#stopWaiting()
    this.#standsAt = isMeantToMove ? place : undefined
    if (isMeantToMove) this.#stopWaiting = after(patience, () => void this.#renew(place))
  }

  end() {
    this.#isOver = true
    this.#stopWaiting()
  }

  /** Whether the address was the reason only a new one can tell. */
  async #renew(place: number) {
    const { id, renewals, load, fail } = this.needs
    this.#stopWaiting()
    this.#standsAt = undefined
    if (this.#renewedAt === place) return fail()
    this.#renewedAt = place
    this.#isRenewing = true
    try {
      const renewed = await renewals.renew(id)
      if (this.#isOver) return
      if (!this.#isOfKind(renewed)) throw new FormatError(`kind: expected ${this.needs.kind}`)
      this.#isRenewing = false
      load(renewed, place)
    } catch (error) {
      if (!this.#isOver) fail(error)
    }
  }

  #isOfKind(media: Media): media is Extract<Media, { kind: K }> {
    return media.kind === this.needs.kind
  }
}
