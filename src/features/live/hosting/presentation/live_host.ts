import { endingsProvider } from '@/app/widgets/dialogs/endings'
import { Attempt } from '@/core/attempt'
import { sessionGenerationProvider } from '@/core/auth/session'
import { feedbackProvider } from '@/core/errors/feedback'
import { reporter } from '@/core/errors/reporter'
import { UserFacingError, userFacingMessage } from '@/core/errors/user_facing_error'
import { localizationsProvider } from '@/core/l10n/localizations'
import { texts } from '@/core/l10n/texts'
import { appForegroundProvider } from '@/core/lifecycle/app_foreground'
import {
  CaptureBusy,
  captureCoordinatorProvider,
  type LiveCaptureRegistration,
} from '@/core/livekit/capture_coordinator'
import { HeartbeatLoop } from '@/core/livekit/heartbeat_loop'
import { ownMediaFactoryProvider } from '@/core/livekit/own_media'
import { ApiException } from '@/core/network/api_exception'
import { farewells } from '@/core/outbox/farewells'
import { shared } from '@/core/runs'
import { CaptureError } from '@/platform/capture/lent_device'
import { Controller, controllerProvider, provider } from '@/platform/container/container'
import { lifecycleProvider } from '@/platform/page/lifecycle'
import { wait } from '@/platform/time/timers'
import { liveMediaFactoryProvider } from '../../data/live_media_factory'
import { liveRepositoryProvider } from '../../data/live_repository'
import { liveLimitsProvider } from '../../domain/live_limits'
import { type LiveMedia, LiveMediaException } from '../../domain/live_media'
import type { LiveVisibility } from '../../domain/live_stream'
import { endQuestions } from '../../presentation/end_questions'
import { livePlaybackFocusProvider } from '../../presentation/live_playback_focus'
import { reportRecoveryExhausted } from '../../presentation/live_rejoin'
import { saysStreamEnded } from '../../presentation/live_room'
import { hostingRepositoryProvider } from '../data/hosting_repository'
import { type LiveHostState, LiveHostTrouble } from '../domain/live_host_state'
import type { LivePublishingHealth } from '../domain/live_session'
import { AnnouncedMicrophone } from './announced_microphone'
import type { HostNeeds } from './host_needs'
import { streamEndParcels } from './stream_ends'
import { streamPlanProvider } from './stream_plan'
import { WayOnAir } from './way_on_air'

const returnTexts = texts({ en: "You're back in your stream", ru: 'Вы вернулись в свой эфир' })

/** In milliseconds: how long the service may take to hear of the microphone after the camera. */
const secondLook = 1_000

/**
 * The member's own stream, from the first look at their picture to the end. It is sent and confirmed as long as it is
 * on air, comes back by itself after a loss, and ends when the member leaves it or takes a call.
 */
export class LiveHost extends Controller<LiveHostState> {
  readonly #needs: HostNeeds
  readonly #capture: LiveCaptureRegistration
  readonly #presence = new HeartbeatLoop<LivePublishingHealth>()
  /** From the first look at the picture to the end of the stream; over, too, when nobody looks before it begins. */
  #attempt = new Attempt()
  #isSeen = false
  #media: LiveMedia | undefined
  /** How the stream is on air, or comes there. */
  #way: WayOnAir | undefined
  readonly #stops: (() => void)[]

  constructor(needs: HostNeeds) {
    const { own } = needs
    super({ phase: 'opening', endProgress: 'none', microphoneOn: own.microphoneOn })
    this.#needs = needs
    this.#capture = needs.registerCapture(() => this.#yield())
    this.#stops = [
      own.changes.listen(() => {
        const { microphoneOn } = own
        if (microphoneOn !== this.state.microphoneOn) this.#become({ microphoneOn })
      }),
      own.losses.listen(device => void (device === 'microphone' ? this.#isMute() : this.#return())),
    ]
  }

  /** Whether hosts see their own picture. Before the stream begins, nobody is filmed who doesn't see it. */
  readonly look = (isSeen: boolean) => {
    if (isSeen === this.#isSeen) return
    this.#isSeen = isSeen
    if (isSeen && this.isCurrent && this.state.phase === 'opening') void this.#open()
    else this.#heedLook()
  }

  /** Begins the stream, from the preview only: a second tap does nothing. */
  readonly goLive = async (title: string, visibility: LiveVisibility) => {
    if (this.state.phase !== 'preview') return
    this.#capture.activate()
    await this.#start(title, visibility)
  }

  readonly flipCamera = () => this.#needs.own.flipCamera()

  readonly toggleMicrophone = async () => {
    const { own } = this.#needs
    try {
      await own.setMicrophone(!own.microphoneOn)
    } catch {
      throw new LiveHostTrouble('noMicrophone')
    } finally {
      this.#tellMicrophone()
    }
  }

  /** The outbox tells the service of the end, however long that takes. Hosts need to try again only after a refusal. */
  readonly end = shared(async () => {
    const { phase, endProgress } = this.state
    if (!(phase === 'live' || phase === 'reconnecting' || endProgress === 'failed')) return
    this.#finish({ endProgress: 'pending' })
    try {
      await Promise.all([this.#way?.end(), this.#giveBack()])
      this.#isOver()
    } catch (error) {
      this.#become({ endProgress: 'failed' })
      throw error
    }
  })

  /** The service has ended the stream. */
  readonly confirmEnd = async () => {
    this.#way = undefined
    this.#isOver()
    await this.#giveBack().catch(error => reporter.reportError(error, 'releasing ended live host'))
  }

  focusChanged() {
    this.#media?.setSound(this.#needs.mayPlay())
  }

  /** The page closes, or is stopped: who watches learns at once that nothing more comes for now. */
  pause() {
    if (this.state.phase === 'live') void this.#media!.leaveRoom().catch(() => {})
  }

  /** Phones stop the camera of a page that nobody sees. */
  returned() {
    if (this.state.phase !== 'live') return
    if (this.#media!.isRoomConnected) this.#stayPresent()
    else void this.#return()
  }

  override dispose() {
    this.#attempt.end()
    const release = async () => this.#media?.leave()
    this.#presence.stop()
    for (const stop of this.#stops) stop()
    this.#capture.retire(release).catch(error => reporter.reportError(error, 'releasing live host capture'))
    this.#way?.leave()
  }

  /** The id of the connection by which the picture goes out. */
  get connectionId() {
    return this.#way?.connectionId
  }

  // ---- inside ----

  #become(news: Partial<LiveHostState>) {
    if (this.isCurrent) this.state = { ...this.state, ...news }
  }

  #finish(how: Partial<LiveHostState>) {
    this.#attempt.end()
    this.#become({ phase: 'ended', ...how })
  }

  #isOver() {
    this.#finish({ endProgress: 'confirmed' })
    this.#needs.hasEnded()
  }

  #heedLook() {
    if (this.#isSeen || !['opening', 'preview'].includes(this.state.phase)) return
    this.#attempt.end()
    const media = this.#media
    this.#media = undefined
    this.#capture.deactivate()
    this.#become({ phase: 'opening', media: undefined })
    media?.leave().catch(error => reporter.reportError(error, 'closing the preview of a stream'))
  }

  async #open() {
    const attempt = new Attempt()
    this.#attempt = attempt
    try {
      const media = await attempt.still(this.#needs.makeMedia())
      this.#media = media
      if (!(await this.#capture.activateAfterRecovery(() => !attempt.isOver))) return
      media.listenToDrops(() => void this.#return())
      this.focusChanged()
      media.show(this.#needs.own)
      await attempt.still(this.#needs.own.setCamera(true))
      this.#become({ phase: 'preview', media })
    } catch (error) {
      if (attempt.isOver) return
      if (![CaptureBusy, CaptureError, LiveMediaException].some(known => error instanceof known))
        reporter.reportError(error, 'opening the camera for a stream')
      await this.#fail(error instanceof CaptureBusy ? error : new LiveHostTrouble('noCamera'))
    }
  }

  async #start(title: string, visibility: LiveVisibility) {
    const attempt = this.#attempt
    this.#become({ phase: 'starting' })
    try {
      const { stream, connection, resumed } = await this.#needs.service.start(title, visibility)
      const way = new WayOnAir(stream.id, connection, this.#needs)
      if (attempt.isOver) return way.leave()
      this.#way = way
      this.#become({ streamId: stream.id })
      if (visibility === 'inviteOnly' && stream.visibility !== visibility)
        throw new LiveMediaException('The API did not confirm the requested stream visibility')
      const end = await way.begin(attempt, this.#media!, async () => {
        if (resumed) await this.#chooseAsElsewhere(stream.id)
      })
      if (attempt.isOver) return
      if (end.outcome === 'refused') throw end.error
      if (end.outcome === 'gaveUp') {
        reportRecoveryExhausted(end.error, 'host/start')
        throw new LiveMediaException('Live publication did not recover')
      }
      attempt.atEnd(this.#needs.askBeforeEnd())
      // Viewers take the microphone of a new stream for on, and need not be told that.
      this.#isLive({ goesOn: resumed || !this.state.microphoneOn })
      if (resumed) this.#needs.tellOfReturn()
    } catch (error) {
      if (attempt.isOver) return
      await this.#didNotStart(error)
    }
  }

  /** The host may have turned the microphone off by another phone, or before this page began. */
  async #chooseAsElsewhere(streamId: string) {
    const { own, announced, service } = this.#needs
    const before = own.microphoneOn
    if (announced.isOwed) return
    const { microphoneOn } = await service.details(streamId)
    if (own.microphoneOn === before) await own.setMicrophone(microphoneOn)
  }

  async #didNotStart(error: unknown): Promise<never> {
    const way = this.#way
    if (!way && error instanceof ApiException) {
      this.#become({ phase: 'preview' })
      this.#heedLook()
      throw error
    }
    const why = error instanceof UserFacingError ? error : new LiveHostTrouble('couldNotConnect')
    if (why !== error && !(error instanceof LiveMediaException))
      reporter.reportError(error, 'starting a stream')
    await this.#fail(why)
    way?.leave()
    throw why
  }

  #isLive({ goesOn } = { goesOn: true }) {
    this.#become({ phase: 'live' })
    if (goesOn) this.#tellMicrophone()
    // Room or camera may be lost again by now: that is heard only of a stream on air.
    if (this.#needs.own.cameraOn) this.returned()
    else void this.#return()
  }

  readonly #return = async () => {
    const attempt = this.#attempt
    if (this.state.phase !== 'live' || attempt.isOver) return
    this.#become({ phase: 'reconnecting' })
    this.#presence.stop()
    const end = await this.#way!.comeBack(attempt, this.#media!)
    if (attempt.isOver) return
    if (end.outcome === 'back') return this.#isLive()
    if (end.outcome === 'gaveUp') {
      reportRecoveryExhausted(end.error, 'host/webrtc')
      return this.#lose(new LiveHostTrouble('connectionLost'))
    }
    if (end.outcome === 'refused')
      await (saysStreamEnded(end.error) ? this.confirmEnd() : this.#lose(end.error))
  }

  #stayPresent() {
    const { streamId, connectionId } = this.#way!
    const beat = async () =>
      this.#media!.isRoomConnected ? this.#needs.service.heartbeat(streamId, connectionId) : undefined
    this.#presence.start({
      interval: this.#needs.heartbeatInterval(),
      immediately: true,
      beat: async () => {
        const health = await beat()
        if (!health || this.#arrives(health)) return health
        // The service may hear of the microphone a moment after the camera.
        await wait(secondLook)
        return beat()
      },
      onResult: health => {
        if (health.status === 'ended') void this.confirmEnd()
        if (this.#needs.announced.isOwed) this.#tellMicrophone()
        if (!this.#arrives(health)) void this.#return()
      },
      onError: error => {
        if (error instanceof ApiException && error.code === 'live_elsewhere') void this.#lose(error)
        else if (!(error instanceof UserFacingError)) reporter.reportError(error, 'stream presence')
        else reporter.recordMessage(`stream presence not confirmed, will retry: ${error}`)
      },
    })
  }

  /** Whether the service gets all that this phone sends. */
  #arrives({ status, publishedSources }: LivePublishingHealth) {
    const needed = this.#needs.own.isHeard ? (['camera', 'microphone'] as const) : (['camera'] as const)
    return status !== 'live' || needed.every(each => publishedSources.includes(each))
  }

  #isMute() {
    this.#tellMicrophone()
    this.#needs.tell(new LiveHostTrouble('noMicrophone'))
  }

  #tellMicrophone() {
    this.#needs.announced.tell(() => {
      const { streamId, phase, microphoneOn } = this.state
      if (!this.isCurrent || streamId === undefined || phase === 'ended') return undefined
      return this.#needs.service.setMicrophone(streamId, microphoneOn, this.connectionId)
    })
  }

  /** The stream goes on without this phone, or waits for its host. */
  #lose(why: UserFacingError) {
    this.#way?.giveUp()
    this.#way = undefined
    return this.#fail(why)
  }

  async #fail(endedBy: UserFacingError) {
    this.#finish({ endedBy })
    await this.#giveBack().catch(error => reporter.reportError(error, 'releasing failed live host'))
  }

  async #giveBack() {
    this.#presence.stop()
    await this.#media?.leave()
    this.#capture.deactivate()
  }

  readonly #yield = async () => {
    const { phase } = this.state
    if (phase === 'live' || phase === 'reconnecting')
      this.end().catch(error => reporter.recordMessage(`stream not ended for a call: ${error}`))
    else {
      if (phase !== 'ended') this.#finish({ endedBy: new CaptureBusy() })
      // While the stream is starting, the service knows of it already.
      this.#way?.leave()
    }
    await this.#giveBack()
  }
}

/** Kept while a lost stream goes on by a new attempt: nobody is seen or heard by it who did not want that before. */
const hostSendsProvider = provider('hostSends', ref => {
  ref.watch(sessionGenerationProvider)
  return { own: ref.watch(ownMediaFactoryProvider)({ isSeen: true }), announced: new AnnouncedMicrophone() }
})

export const liveHostProvider = controllerProvider(
  'liveHost',
  ref => {
    const capture = ref.watch(captureCoordinatorProvider)
    const lifecycle = ref.watch(lifecycleProvider)
    const live = ref.watch(liveRepositoryProvider)
    const hosting = ref.watch(hostingRepositoryProvider)
    const ends = farewells(ref, streamEndParcels)
    const host = new LiveHost({
      service: {
        async start(...how) {
          // Until the service knows that the last stream is over, it would resume that one.
          await ends.said()
          return hosting.start(...how)
        },
        details: (...how) => live.details(...how),
        join: (...how) => live.join(...how),
        ready: (...how) => hosting.ready(...how),
        heartbeat: (...how) => hosting.heartbeat(...how),
        setMicrophone: (...how) => hosting.setMicrophone(...how),
      },
      ...ref.watch(hostSendsProvider),
      sayEnd: ends.say,
      makeMedia: ref.watch(liveMediaFactoryProvider),
      registerCapture: yieldCapture => capture.registerLive(yieldCapture),
      heartbeatInterval: () => ref.read(liveLimitsProvider).heartbeatIntervalMs,
      mayPlay: () => ref.read(livePlaybackFocusProvider(undefined)).mayPlay,
      askBeforeEnd: () =>
        ref.read(endingsProvider.controller).add(() => ref.read(localizationsProvider).of(endQuestions).host),
      hasEnded: () => ref.read(streamPlanProvider.controller).clear(),
      tellOfReturn: () =>
        void ref.read(feedbackProvider).show(ref.read(localizationsProvider).of(returnTexts)),
      tell: trouble =>
        void ref.read(feedbackProvider).show(userFacingMessage(ref.read(localizationsProvider), trouble)),
    })
    ref.listen(livePlaybackFocusProvider(undefined), () => host.focusChanged())
    ref.listen(appForegroundProvider, isInFront => isInFront && host.returned())
    ref.onDispose(lifecycle.listen(() => lifecycle.state === 'frozen' && host.pause()))
    return host
  },
  { endsWhenLeft: true },
)
