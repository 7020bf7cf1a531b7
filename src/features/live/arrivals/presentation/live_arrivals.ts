/*
 * Turns realtime arrivals into one shown member at a time for each stream. An arrival goes through
 * come into a short queue, and #showNext moves the first one into the state whenever nobody is
 * shown and the stream may be seen. A timer then empties the state and calls #showNext again. The
 * room decides through allow whether any of this runs.
 */
import { sessionLeaseProvider } from '@/core/auth/session'
import { realtimeEvents } from '@/core/realtime/realtime_events'
import { Controller, controllerFamily } from '@/platform/container/container'
import { after } from '@/platform/time/timers'
import { liveRoomProvider } from '../../presentation/live_room'
import { type LiveArrival, readLiveArrival, timesOf } from '../domain/live_arrival'

const arrivalEventsProvider = realtimeEvents<LiveArrival>('liveArrivalEvents', {
  'live:arrival': readLiveArrival(false),
  'live:premium-arrival': readLiveArrival(true),
})

/**
 * Counts only those who wait, not the one who is shown.
 */
const mostWaiting = 3

/** Who has come, one after the other. In a crowd, those without an effect of their own are left out first. */
export class LiveArrivals extends Controller<LiveArrival | undefined> {
  #waiting: readonly LiveArrival[] = []
  #mayShow = false
  #cancel = () => {}

  constructor() {
    super(undefined)
  }

  readonly come = (arrival: LiveArrival) => {
    const known = [...(this.state ? [this.state] : []), ...this.#waiting]
    // Somebody who is shown or waiting isn't added twice, but may come again once they have gone.
    if (known.some(({ user }) => user.id === arrival.user.id)) return
    if (this.#waiting.length === mostWaiting) {
      const plain = this.#waiting.find(({ effect }) => !effect)
      if (!plain && !arrival.effect) return
      // The oldest one without an effect leaves, or else the oldest of all. A newcomer without an
      // effect never pushes out one who has it.
      const leaves = plain ?? this.#waiting[0]
      this.#waiting = this.#waiting.filter(each => each !== leaves)
    }
    this.#waiting = [...this.#waiting, arrival]
    this.#showNext()
  }

  /** Whether the stream can be seen. Who comes while it opens is shown after that, the member themself among them. */
  allow(mayShow: boolean) {
    if (mayShow === this.#mayShow) return
    this.#mayShow = mayShow
    if (mayShow) return this.#showNext()
    // The timer goes first, or it could later cut short an arrival shown after the stream is
    // opened again.
    this.#cancel()
    this.#waiting = []
    this.state = undefined
  }

  override dispose() {
    this.#cancel()
  }

  #showNext() {
    const [next, ...others] = this.#waiting
    if (this.state || !next || !this.#mayShow) return
    this.#waiting = others
    this.state = next
    const { way, stay } = timesOf(next)
    // Lasts as long as the animation: the way in, the stay and the way out. The state must be
    // emptied before the next call, which does nothing while somebody is shown.
    this.#cancel = after(stay + 2 * way, () => {
      this.state = undefined
      this.#showNext()
    })
  }
}

export const liveArrivalsProvider = controllerFamily('liveArrivals', (ref, streamId: string) => {
  ref.watch(sessionLeaseProvider)
  const arrivals = new LiveArrivals()
  const mayShow = liveRoomProvider(streamId)
  ref.listen(mayShow, ({ value }) => arrivals.allow(value?.ended === false))
  // Listening brings later changes; the present value is read here, in case the room is already
  // open. A room without a value counts as not visible.
  arrivals.allow(ref.read(mayShow).value?.ended === false)
  ref.onDispose(
    ref.watch(arrivalEventsProvider).listen(arrival => {
      if (arrival.streamId === streamId) arrivals.come(arrival)
    }),
  )
  return arrivals
})
