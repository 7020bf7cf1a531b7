import { reporter } from '@/core/errors/reporter'
import { ApiException } from '@/core/network/api_exception'
import { Controller, controllerFamily } from '@/platform/container/container'
import { after } from '@/platform/timers'
import { decodesHevc } from '@/platform/video/codecs'
import { liveMediaFactoryProvider } from '../data/live_media_factory'
import { type LiveRepository, liveRepositoryProvider } from '../data/live_repository'
import { type LiveDrop, type LiveMedia, LiveMediaException } from '../domain/live_media'
import { asEnded } from '../domain/live_room_state'
import type { LiveViewing } from '../domain/live_viewing'
import { type LivePlaybackFocus, livePlaybackFocusProvider } from './live_playback_focus'
import { isLiveRefusal, recoveryDeadline, rejoinOnSchedule, reportRecoveryExhausted } from './live_rejoin'
import { liveRoomProvider, saysStreamEnded } from './live_room'
import { openStreamsProvider } from './open_streams'

interface Needs {
  readonly join: LiveRepository['join']
  /** Its code is loaded with the first. */
  readonly makeMedia: () => Promise<LiveMedia>
  readonly focus: () => LivePlaybackFocus
  /** False while the member watches another stream, above this one. */
  readonly isOpen: () => boolean
  /** The service says that the stream is over. */
  readonly hasEnded: () => void
}

/**
 * Brings a stream to the member who watches it, and brings it back after every kind of loss. At most one picture is
 * open at a time, and none that nobody wants any more.
 */
export class LiveViewer extends Controller<LiveViewing> {
  readonly #needs: Needs
  readonly #streamId: string
  /** Each start, loss and farewell begins another one: what belongs to those before counts no more. */
  #attempt = 0
  /** It was given up while nobody looked. */
  #isSuspended = false
  /** It has made room for another stream. */
  #isResting = false
  /** From the first moment on until it has been given back. */
  readonly #open = new Map<LiveMedia, () => void>()

  constructor(streamId: string, needs: Needs) {
    super({ phase: 'joining' })
    this.#streamId = streamId
    this.#needs = needs
  }

  readonly join = async () => {
    const attempt = ++this.#attempt
    this.#isResting = false
    this.state = { phase: 'joining' }
    try {
      await this.#watch(attempt, { retry: true })
    } catch (error) {
      if (!this.#counts(attempt)) return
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

  /** Settles when nothing of it is left. */
  readonly leave = async () => {
    this.#attempt++
    this.#isSuspended = false
    this.#isResting = false
    this.state = { phase: 'lost', stopped: true }
    await this.#close()
  }

  /** As the service says, by whatever way. */
  streamEnded() {
    if (this.state.phase !== 'lost') this.#lose(new ApiException({ statusCode: 409, code: 'stream_ended' }))
  }

  /** The member looks at it again, or not, or can be heard by somebody else. */
  focusChanged() {
    const { mayPlay, keepsConnection } = this.#needs.focus()
    for (const media of this.#open.keys()) media.setSound(mayPlay)
    if (keepsConnection && this.#isSuspended) void this.#recover({ back: true })
  }

  /** Two streams at once are none. */
  openStreamsChanged() {
    const isOpen = this.#needs.isOpen()
    if (isOpen && this.#isResting) void this.join()
    if (isOpen || this.#isResting || this.state.phase === 'lost') return
    this.#attempt++
    this.#isSuspended = false
    this.#isResting = true
    this.state = { phase: 'joining' }
    void this.#close()
  }

  override dispose() {
    this.#attempt++
    void this.#close()
  }

  #counts = (attempt: number) => this.isCurrent && attempt === this.#attempt

  async #watch(attempt: number, options: Parameters<LiveRepository['join']>[1]) {
    const making = this.#needs.makeMedia()
    // It may fail while the service still thinks.
    making.catch(() => {})
    const { stream, playback } = await this.#needs.join(this.#streamId, options)
    if (playback.kind === 'hls') throw new LiveMediaException('Playlists cannot be played yet')
    const media = await making
    if (!this.#counts(attempt)) return media.leave()
    this.#follow(attempt, media)
    try {
      await media.watch(playback.connection, stream.host.id)
      if (this.#counts(attempt)) this.state = { phase: 'watching', media }
    } catch (error) {
      await this.#give(media)
      throw error
    }
  }

  #follow(attempt: number, media: LiveMedia) {
    const stopWaiting = this.#waitForHost(attempt, media)
    const stopHearing = media.listenToDrops(drop => this.#dropped(attempt, drop))
    this.#open.set(media, () => {
      stopWaiting()
      stopHearing()
    })
    media.setSound(this.#needs.focus().mayPlay)
  }

  /** A room without its host is no stream. */
  #waitForHost(attempt: number, media: LiveMedia) {
    let cancel: (() => void) | undefined
    const look = () => {
      if (media.videos.host) {
        cancel?.()
        cancel = undefined
      } else
        cancel ??= after(recoveryDeadline, () => {
          if (!this.#counts(attempt)) return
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

  #dropped(attempt: number, drop: LiveDrop) {
    if (!this.#counts(attempt)) return
    if (drop === 'ended') this.#lose()
    else if (drop === 'network') void this.#recover({ back: true })
  }

  /** `back`: a return to a stream that was watched here. */
  async #recover({ back }: { back: boolean }) {
    const attempt = ++this.#attempt
    this.#isSuspended = false
    this.state = { phase: 'reconnecting' }
    await this.#close()
    if (!this.#counts(attempt)) return
    const end = await rejoinOnSchedule(
      () => this.#watch(attempt, { back, retry: false }),
      () => this.#counts(attempt) && this.#needs.focus().keepsConnection,
    )
    if (!this.#counts(attempt)) return
    this.#isSuspended = end.outcome === 'abandoned'
    if (end.outcome === 'refused') this.#refused(end.error)
    if (end.outcome !== 'gaveUp') return
    reportRecoveryExhausted(end.error, 'viewer/webrtc')
    this.#lose()
  }

  #refused(error: ApiException) {
    this.#lose(error)
    if (saysStreamEnded(error)) this.#needs.hasEnded()
  }

  #lose(error?: ApiException) {
    this.#attempt++
    this.#isSuspended = false
    this.#isResting = false
    this.state = { phase: 'lost', stopped: false, ...(error && { error }) }
    void this.#close()
  }

  async #close() {
    await Promise.all([...this.#open.keys()].map(media => this.#give(media)))
  }

  /** What could not be given back stays, to be given back with the next. */
  async #give(media: LiveMedia) {
    this.#open.get(media)?.()
    try {
      await media.leave()
      this.#open.delete(media)
    } catch (error) {
      reporter.reportError(error, 'releasing live playback')
    }
  }
}

export const liveViewerProvider = controllerFamily('liveViewer', (ref, streamId: string) => {
  const room = liveRoomProvider(streamId)
  const viewer = new LiveViewer(streamId, {
    join: (id, how) => ref.read(liveRepositoryProvider).join(id, { ...how, hevc: decodesHevc() }),
    makeMedia: ref.watch(liveMediaFactoryProvider),
    focus: () => ref.read(livePlaybackFocusProvider),
    isOpen: () => ref.read(openStreamsProvider).some(each => each.streamId === streamId),
    hasEnded: () => ref.read(room.controller).update(asEnded),
  })
  ref.listen(openStreamsProvider, () => viewer.openStreamsChanged())
  ref.listen(livePlaybackFocusProvider, () => viewer.focusChanged())
  ref.listen(room, ({ value }) => value?.ended && viewer.streamEnded())
  void viewer.join()
  return viewer
})
