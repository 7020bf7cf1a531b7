import { useEffect } from 'react'
import { sessionGenerationProvider } from '@/core/auth/session'
import { errandsProvider } from '@/core/errands'
import { reporter } from '@/core/errors/reporter'
import { appForegroundProvider } from '@/core/lifecycle/app_foreground'
import { lastWords } from '@/core/network/api_client'
import { ApiException, isFinal } from '@/core/network/api_exception'
import { path } from '@/core/network/api_path'
import { ownApiClientProvider } from '@/core/providers'
import { timeOrderedId } from '@/core/time_ordered_id'
import { family } from '@/platform/container/container'
import { useWatch } from '@/platform/container/react'
import { lifecycleProvider } from '@/platform/page/lifecycle'
import { after } from '@/platform/time/timers'
import { liveLimitsProvider } from '../../domain/live_limits'
import type { WatchedMedia } from '../../domain/live_media'
import { livePlaybackFocusProvider } from '../../presentation/live_playback_focus'
import { liveRoomProvider } from '../../presentation/live_room'
import { liveViewerProvider } from '../../presentation/live_viewer'
import { liveGuestProvider } from '../../stage/presentation/live_guest'

interface Needs {
  /** In milliseconds, between two reports to the service. */
  readonly interval: number
  /** What plays the stream; undefined while the member can't see it. `isShown`: a place in the app shows it. */
  readonly media: (isShown: boolean) => WatchedMedia | undefined
  readonly send: (playedMs: number, isLast: boolean) => Promise<void>
  /** For what was not heard at the end of a visit: nothing else would tell of it any more. */
  readonly sendLater: (playedMs: number) => void
}

interface Sample {
  readonly media: WatchedMedia
  readonly pictures: number
  readonly at: number
}

/** In milliseconds. After a late look nobody knows how long the picture has moved: only so much of the time counts. */
const betweenLooks = 1_000
const mostBetweenLooks = 2 * betweenLooks

/** The one who knows how long a stream has really moved before the member's eyes, and tells the service. */
export class WatchedTime {
  /** Where the stream can be seen now: on its screen, in its small window. */
  readonly #places = new Set<object>()
  #last: Sample | undefined
  #played = 0
  #hasPlayed = false
  #confirmed = -1
  /** What the last words on their way say. */
  #saying = -1
  #isTelling = false
  #toldAt = Number.NEGATIVE_INFINITY
  #hasEnded = false
  #stop: () => void

  constructor(private readonly needs: Needs) {
    this.#stop = after(betweenLooks, () => this.#look())
  }

  /** Until the returned function is called, the stream can be seen in this place. */
  readonly showIn = (place: object) => {
    this.#places.add(place)
    return () => void this.#places.delete(place)
  }

  /** Reports at once: the page may be gone in a moment. If it comes back, counting goes on. */
  readonly sayLastWords = () => {
    const playedMs = Math.floor(this.#played)
    if (!this.#hasPlayed || playedMs <= Math.max(this.#confirmed, this.#saying)) return
    this.#saying = playedMs
    this.needs.send(playedMs, true).then(
      () => this.#confirm(playedMs),
      error => {
        this.#saying = -1
        if (this.#hasEnded && !isFinal(error)) this.needs.sendLater(playedMs)
      },
    )
  }

  end() {
    this.#hasEnded = true
    this.#stop()
    this.sayLastWords()
  }

  get #media() {
    return this.#hasEnded ? undefined : this.needs.media(this.#places.size > 0)
  }

  async #look() {
    const media = this.#media
    const pictures = await media?.countPictures().catch(error => this.#report(error))
    const last = this.#last
    const sample = media && pictures && media === this.#media && { media, pictures, at: performance.now() }
    this.#last = sample || undefined
    if (sample) {
      this.#hasPlayed = true
      if (last?.media === media && last.pictures < pictures)
        this.#played += Math.min(sample.at - last.at, mostBetweenLooks)
      if (sample.at - this.#toldAt >= this.needs.interval) void this.#tell(sample.at)
    }
    if (!this.#hasEnded) this.#stop = after(betweenLooks, () => this.#look())
  }

  async #tell(now: number) {
    const playedMs = Math.floor(this.#played)
    if (this.#isTelling || playedMs <= this.#confirmed) return
    this.#isTelling = true
    this.#toldAt = now
    try {
      await this.needs.send(playedMs, false)
      this.#confirm(playedMs)
    } catch (error) {
      this.#report(error)
    } finally {
      this.#isTelling = false
    }
  }

  #confirm(playedMs: number) {
    this.#confirmed = Math.max(this.#confirmed, playedMs)
  }

  /** A lost report does no harm: the next one holds the whole time. */
  #report(error: unknown): undefined {
    if (this.#hasEnded) return
    if (error instanceof ApiException) reporter.recordMessage('Live playback checkpoint was not confirmed')
    else reporter.reportError(error, 'live playback checkpoint')
  }
}

/** A visit lasts as long as the stream is shown anywhere, and no longer than the session. */
const watchedTimeProvider = family('watchedTime', (ref, streamId: string) => {
  ref.watch(sessionGenerationProvider)
  // This client works after the session, too, which may end before the last report: another window may have taken over.
  const api = ref.watch(ownApiClientProvider)
  const lifecycle = ref.watch(lifecycleProvider)
  const viewer = ref.watch(liveViewerProvider(streamId).controller)
  const errands = ref.watch(errandsProvider)
  const visitId = timeOrderedId()
  // A smaller number changes nothing.
  const report = (playedMs: number, how: typeof lastWords | { retry: false }) =>
    api.send('PUT', path`/live/${streamId}/visits/${visitId}`, { body: { playedMs }, ...how })
  const time = new WatchedTime({
    interval: ref.read(liveLimitsProvider).heartbeatIntervalMs,
    media(isShown) {
      const { state } = viewer
      // In the phone's own small window, the stream is seen whatever lies over its screen.
      const isSeen =
        ref.read(livePlaybackFocusProvider(streamId)).mayPlay && (isShown || !ref.read(appForegroundProvider))
      // Guests on stage take part: for them it is no time of watching.
      const isOnAir = ref.read(liveGuestProvider(streamId)) !== undefined
      return isSeen && !isOnAir && state.phase === 'watching' ? state.media : undefined
    },
    send: (playedMs, isLast) => report(playedMs, isLast ? lastWords : { retry: false }),
    sendLater: playedMs => errands.run(`visit ${visitId}`, () => report(playedMs, { retry: false })),
  })
  ref.onDispose(lifecycle.listen(() => lifecycle.state !== 'resumed' && time.sayLastWords()))
  // The summary of the stream counts only what was reported by its end.
  ref.listen(liveRoomProvider(streamId), ({ value }) => value?.ended && time.sayLastWords())
  ref.onDispose(() => time.end())
  return time
})

/** Where a stream is shown, this says whether it can be seen there. */
export function useWatchedTime(streamId: string, isSeen: boolean) {
  const { showIn } = useWatch(watchedTimeProvider(streamId))
  useEffect(() => (isSeen ? showIn({}) : undefined), [isSeen, showIn])
}
