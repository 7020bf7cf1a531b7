import { Attempt } from '@/core/attempt'
import { reporter } from '@/core/errors/reporter'
import { ApiException } from '@/core/network/api_exception'
import { playerBudgetProvider } from '@/features/media/playback/player_budget'
import { Controller, controllerFamily } from '@/platform/container/container'
import { after } from '@/platform/time/timers'
import { decodesHevc, forgetHevc } from '@/platform/video/codecs'
import { liveMediaFactoryProvider } from '../data/live_media_factory'
import { streamEndsProvider } from '../data/live_now_changes'
import { type LiveRepository, liveRepositoryProvider } from '../data/live_repository'
import { liveWatchingProvider } from '../data/live_watching'
import { type LiveDrop, type LiveMedia, LiveMediaException, type WatchedMedia } from '../domain/live_media'
import { asBanned, asEnded } from '../domain/live_room_state'
import type { LiveViewing } from '../domain/live_viewing'
import { type LivePlaybackFocus, livePlaybackFocusProvider } from './live_playback_focus'
import {
  isLiveRefusal,
  recoveryDeadline,
  rejoinDelays,
  rejoinOnSchedule,
  reopenDelays,
  reportRecoveryExhausted,
} from './live_rejoin'
import { liveRoomProvider, saysBanned, saysStreamEnded } from './live_room'
import { openStreamsProvider } from './open_streams'
import { PlaylistMedia } from './playlist_media'

interface Needs {
  readonly join: LiveRepository['join']
  /** A promise, since the code of rooms is loaded with the first one. */
  readonly makeMedia: () => Promise<WatchedMedia & Pick<LiveMedia, 'watch'>>
  readonly makePlayer: () => WatchedMedia & { watch(url: string): Promise<void> }
  readonly focus: () => LivePlaybackFocus
  /** False before the stream's screen knows that it is on air, and while the member watches another one above it. */
  readonly isOpen: () => boolean
  /** The service says that the stream is over, for all or for this member alone. */
  readonly hasEnded: (how: 'ended' | 'banned') => void
}

/** In milliseconds. A playlist that stalls again within this time is not reopened: the stream is joined anew. */
const reopeningRest = 90_000

/**
 * Brings a stream to the member who watches it, and brings it back after every kind of loss. At most one picture is
 * open at a time, and none that nobody wants any more.
 */
export class LiveViewer extends Controller<LiveViewing> {
  readonly #needs: Needs
  readonly #streamId: string
  /** Each start, loss and farewell ends the one before: what still comes of that is ignored. */
  #attempt = new Attempt()
  /** Bringing the stream back was given up while nobody looked, and begins again when somebody does. */
  #isSuspended = false
  /** The stream was not opened yet, or has made room for another one. */
  #isResting = true
  /** All media that are not given back yet, each with what ends listening to it. */
  readonly #open = new Map<WatchedMedia, () => void>()
  #reopenedAt = Number.NEGATIVE_INFINITY

  constructor(streamId: string, needs: Needs) {
    super({ phase: 'joining' })
    this.#streamId = streamId
    this.#needs = needs
  }

  readonly join = async () => {
    this.#isResting = false
    const attempt = this.#begin({ phase: 'joining' })
    try {
      await this.#watch(attempt, { retry: true })
    } catch (error) {
      if (attempt.isOver) return
      if (isLiveRefusal(error)) return this.#refused(error)
      if (!(error instanceof ApiException || error instanceof LiveMediaException))
        reporter.reportError(error, 'a stream that was not opened')
      await this.#recover({ back: false })
    }
  }

  /** Undefined while there is nothing to bring back. */
  get retry() {
    return this.state.phase === 'lost' ? () => this.#recover({ back: false }) : undefined
  }

  /** For somebody who goes on stage: a playlist can't send them, and the service now lets them into the room. */
  readonly joinAnew = () => this.#recover({ back: false })

  /** Settles when all media are given back. */
  readonly leave = async () => {
    this.#isResting = false
    this.#begin({ phase: 'lost', stopped: true })
    await this.#close()
  }

  /** The service has said that the stream is over, for all or for this member alone. */
  streamEnded(code: 'stream_ended' | 'live_banned' = 'stream_ended') {
    if (this.state.phase !== 'lost') this.#lose(new ApiException({ statusCode: 409, code }))
  }

  /** The member looks at the stream again or no more, or its sound is to go on or stop. */
  focusChanged() {
    const { mayPlay, keepsConnection } = this.#needs.focus()
    for (const media of this.#open.keys()) media.setSound(mayPlay)
    if (keepsConnection && this.#isSuspended) void this.#recover({ back: true })
  }

  /** Only one stream is watched at a time: this one gives way to another, and is joined again after it. */
  openStreamsChanged() {
    const isOpen = this.#needs.isOpen()
    if (isOpen && this.#isResting) void this.join()
    if (isOpen || this.#isResting || this.state.phase === 'lost') return
    this.#isResting = true
    this.#begin({ phase: 'joining' })
    void this.#close()
  }

  override dispose() {
    this.#attempt.end()
    void this.#close()
  }

  #begin(state: LiveViewing) {
    this.#attempt.end()
    this.#attempt = new Attempt()
    // Whoever still holds this when it has ended opens nothing by it.
    if (!this.isCurrent) this.#attempt.end()
    this.#isSuspended = false
    this.state = state
    return this.#attempt
  }

  async #watch(attempt: Attempt, options: Parameters<LiveRepository['join']>[1]) {
    const making = this.#needs.makeMedia()
    // If this fails before the service has answered, nobody awaits it yet: that must not count as unhandled.
    making.catch(() => {})
    const { stream, playback } = await attempt.still(this.#needs.join(this.#streamId, options))
    if (playback.kind === 'hls') return this.#play(attempt, playback.url)
    const media = await attempt.still(making)
    await this.#show(attempt, media, () => media.watch(playback.connection, stream.host.id))
  }

  #play(attempt: Attempt, url: string) {
    const media = this.#needs.makePlayer()
    return this.#show(attempt, media, () => media.watch(url), url)
  }

  async #show(attempt: Attempt, media: WatchedMedia, open: () => Promise<void>, url?: string) {
    this.#follow(attempt, media, url)
    try {
      await open()
      if (!attempt.isOver) this.state = { phase: 'watching', media }
    } catch (error) {
      await this.#give(media)
      throw error
    }
  }

  #follow(attempt: Attempt, media: WatchedMedia, url?: string) {
    const stopWaiting = this.#waitForHost(attempt, media)
    const stopHearing = media.listenToDrops(drop => this.#dropped(attempt, drop, url))
    this.#open.set(media, () => {
      stopWaiting()
      stopHearing()
    })
    media.setSound(this.#needs.focus().mayPlay)
  }

  /** Gives the stream up when it has had no picture of its host for too long. */
  #waitForHost(attempt: Attempt, media: WatchedMedia) {
    let cancel: (() => void) | undefined
    const look = () => {
      if (media.videos.host) {
        cancel?.()
        cancel = undefined
      } else
        cancel ??= after(recoveryDeadline, () => {
          if (attempt.isOver) return
          reporter.recordMessage(`live ${this.#streamId}: no host video within the recovery deadline`)
          this.#lose()
        })
    }
    look()
    const stop = media.listenToVideos(look)
    return () => {
      stop()
      cancel?.()
    }
  }

  #dropped(attempt: Attempt, drop: LiveDrop, url?: string) {
    if (attempt.isOver) return
    if (drop === 'ended') return this.#lose()
    if (drop === 'unreadable') {
      // HEVC was not asked for, so there is no other format to try: this attempt has simply failed.
      if (this.state.phase !== 'watching' && !decodesHevc()) return
      forgetHevc()
    }
    const mayReopen = drop === 'stalled' && performance.now() - this.#reopenedAt >= reopeningRest
    if (mayReopen) this.#reopenedAt = performance.now()
    void this.#recover({ back: true, ...(mayReopen && { url }) })
  }

  /** `back`: a return to a stream that was watched here. `url`: of a playlist that may go on; if not, it joins anew. */
  async #recover({ back, url }: { back: boolean; url?: string | undefined }): Promise<void> {
    const attempt = this.#begin({ phase: 'reconnecting' })
    await this.#close()
    if (attempt.isOver) return
    const end = await rejoinOnSchedule(
      () => (url ? this.#play(attempt, url) : this.#watch(attempt, { back, retry: false })),
      () => !attempt.isOver && this.#needs.focus().keepsConnection,
      url ? reopenDelays() : rejoinDelays(),
    )
    if (attempt.isOver) return
    if (url && end.outcome === 'gaveUp') return this.#recover({ back })
    // The last attempt may still have succeeded.
    this.#isSuspended = end.outcome === 'abandoned' && this.state.phase === 'reconnecting'
    if (end.outcome === 'refused') this.#refused(end.error)
    if (end.outcome !== 'gaveUp') return
    reportRecoveryExhausted(end.error, 'viewer/webrtc')
    this.#lose()
  }

  #refused(error: ApiException) {
    this.#lose(error)
    if (saysStreamEnded(error)) this.#needs.hasEnded('ended')
    if (saysBanned(error)) this.#needs.hasEnded('banned')
  }

  #lose(error?: ApiException) {
    this.#isResting = false
    this.#begin({ phase: 'lost', stopped: false, ...(error && { error }) })
    void this.#close()
  }

  async #close() {
    await Promise.all([...this.#open.keys()].map(media => this.#give(media)))
  }

  /** Media that could not be given back stay in `#open`, for the next attempt to do so. */
  async #give(media: WatchedMedia) {
    this.#open.get(media)?.()
    try {
      await media.leave()
      this.#open.delete(media)
    } catch (error) {
      reporter.reportError(error, 'releasing live playback')
    }
  }
}

export const liveViewerProvider = controllerFamily(
  'liveViewer',
  (ref, streamId: string) => {
    const room = liveRoomProvider(streamId)
    const viewer = new LiveViewer(streamId, {
      async join(id, how) {
        const joined = await ref.read(liveRepositoryProvider).join(id, { ...how, hevc: decodesHevc() })
        if (ref.isCurrent && joined.playback.kind === 'hls')
          void ref.read(liveWatchingProvider).watch(id, { hls: true })
        return joined
      },
      makeMedia: ref.watch(liveMediaFactoryProvider),
      makePlayer: () => new PlaylistMedia(ref.read(playerBudgetProvider('streams'))),
      focus: () => ref.read(livePlaybackFocusProvider(streamId)),
      isOpen: () => ref.read(openStreamsProvider).some(each => each.streamId === streamId),
      hasEnded(how) {
        // A ban is not noted in a room that was never read: the member may be let back before it is.
        if (how === 'ended' || ref.read(room).value)
          ref.read(room.controller).update(how === 'ended' ? asEnded : asBanned)
      },
    })
    ref.listen(openStreamsProvider, () => viewer.openStreamsChanged())
    ref.listen(livePlaybackFocusProvider(streamId), () => viewer.focusChanged())
    ref.listen(room, ({ value }, before) => {
      // The member was banned, and is let back.
      if (value?.ended === false && before?.value?.banned) void viewer.retry?.()
      if (!value?.ended) return
      viewer.streamEnded(value.banned ? 'live_banned' : 'stream_ended')
      ref.read(streamEndsProvider).tell(streamId)
    })
    viewer.openStreamsChanged()
    return viewer
  },
  { endsWhenLeft: true },
)
