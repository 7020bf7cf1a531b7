import { Events } from '@/core/events'
import { appForegroundProvider } from '@/core/lifecycle/app_foreground'
import { apiName } from '@/core/network/api_enum'
import { realtimeClientProvider } from '@/core/realtime/realtime_client'
import { family } from '@/platform/container/container'
import { after } from '@/platform/time/timers'
import { liveReactionEventsProvider } from '../data/live_reaction_events'
import { type CountedReactions, type LiveReaction, mostTaps } from '../domain/reaction'

/** One reaction that goes up over the picture, from this moment of the steady clock on. */
export interface Burst {
  readonly reaction: LiveReaction
  readonly isOwn: boolean
  readonly startsAt: number
}

interface Echo {
  readonly reaction: LiveReaction
  readonly sentAt: number
  count: number
}

/** In milliseconds. */
const sendingPause = 100
const echoTime = 4_000
/** What others have tapped is told second by second. Each tap goes up in its turn, so long after that was told. */
const delay = 500
const farAhead = 1_000

const mostOfKind = 12
const mostBatches = 256

/**
 * What goes up over a stream: the member's own taps at once, and those of everybody else, which the service counts. It
 * counts the own ones, too, but nobody sees theirs twice.
 */
export class LiveReactions {
  readonly bursts = new Events<Burst>()
  /** What others have tapped and has not gone up yet is to be dropped: its moments were reckoned wrong. */
  readonly restarts = new Events<void>()
  readonly #send: (reaction: LiveReaction, count: number) => void
  readonly #taps = new Map<LiveReaction, number>()
  #echoes: Echo[] = []
  readonly #batches = new Set<string>()
  /** Added to a time of the service, it gives the moment at which that is shown here, by `performance.now()`. */
  #shift: number | undefined
  #stopWaiting: (() => void) | undefined

  constructor(send: (reaction: LiveReaction, count: number) => void) {
    this.#send = send
  }

  tap(reaction: LiveReaction) {
    this.bursts.tell({ reaction, isOwn: true, startsAt: performance.now() })
    this.#taps.set(reaction, (this.#taps.get(reaction) ?? 0) + 1)
    this.#stopWaiting ??= after(sendingPause, () => this.#sendTaps())
  }

  hear({ batchId, startedAt, endedAt, counts }: Omit<CountedReactions, 'streamId'>) {
    if (this.#batches.has(batchId)) return
    this.#batches.add(batchId)
    if (this.#batches.size > mostBatches) this.#batches.delete([...this.#batches][0]!)

    const now = performance.now()
    const length = endedAt.getTime() - startedAt.getTime()
    const newShift = now + delay - startedAt.getTime()
    this.#shift ??= newShift
    if (startedAt.getTime() + this.#shift > now + farAhead) {
      this.#shift = newShift
      this.restarts.tell()
    }
    const start = startedAt.getTime() + this.#shift
    // On a slower network, news come later than before: with the old shift, all that follows would be too late.
    if (start < now) this.#shift = undefined
    const others = this.#othersOf(counts)
    for (const [i, reaction] of others.entries()) {
      const startsAt = start + (length * i) / others.length
      // What comes late never goes up, or a lost line would bring all at once.
      if (startsAt >= now && startsAt <= now + 2 * farAhead)
        this.bursts.tell({ reaction, isOwn: false, startsAt })
    }
  }

  lineIsNew() {
    this.#echoes = []
    this.#shift = undefined
    this.restarts.tell()
  }

  dispose() {
    this.#stopWaiting?.()
  }

  #sendTaps() {
    this.#stopWaiting = undefined
    for (const [reaction, tapped] of this.#taps) {
      const count = Math.min(tapped, mostTaps)
      this.#send(reaction, count)
      this.#echoes.push({ reaction, count, sentAt: performance.now() })
      if (tapped > count) this.#taps.set(reaction, tapped - count)
      else this.#taps.delete(reaction)
    }
    if (this.#taps.size > 0) this.#stopWaiting = after(sendingPause, () => this.#sendTaps())
  }

  /** What others have tapped, one of each kind by turns. */
  #othersOf(counts: CountedReactions['counts']) {
    this.#echoes = this.#echoes.filter(({ sentAt }) => performance.now() - sentAt <= echoTime)
    const left = Array.from(
      counts,
      ([reaction, count]) => [reaction, this.#withoutOwn(reaction, count)] as const,
    )
    return Array.from({ length: mostOfKind }, (_, turn) =>
      left.flatMap(([reaction, count]) => (count > turn ? reaction : [])),
    ).flat()
  }

  #withoutOwn(reaction: LiveReaction, count: number) {
    let left = count
    for (const echo of this.#echoes) {
      if (echo.reaction !== reaction) continue
      const own = Math.min(echo.count, left)
      echo.count -= own
      left -= own
    }
    return left
  }
}

/** The reactions to a stream that is open. What was tapped while the app was away is not shown later. */
export const liveReactionsProvider = family('liveReactions', (ref, streamId: string) => {
  const line = ref.watch(realtimeClientProvider)
  const reactions = new LiveReactions((reaction, count) =>
    line.emit('live:react', { streamId, reaction: apiName(reaction), count }),
  )
  ref.onDispose(() => reactions.dispose())
  if (!ref.watch(appForegroundProvider)) return reactions
  ref.onDispose(line.connected.listen(() => reactions.lineIsNew()))
  ref.onDispose(
    ref.watch(liveReactionEventsProvider).listen(event => {
      if (event.streamId === streamId) reactions.hear(event)
    }),
  )
  return reactions
})
