import { endingsProvider } from '@/app/widgets/dialogs/endings'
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
import type { MediaOwnership } from '@/core/livekit/media_ownership'
import { ownMediaFactoryProvider } from '@/core/livekit/own_media'
import { ApiException } from '@/core/network/api_exception'
import { farewells } from '@/core/outbox/farewells'
import { shared } from '@/core/runs'
import { CaptureError } from '@/platform/capture/lent_device'
import { Controller, controllerProvider, provider } from '@/platform/container/container'
import { askBeforeLeaving } from '@/platform/page/leaving'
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
import { goOnAir, ownershipOf, returnOnAir } from './on_air'
import { streamEndParcels } from './stream_ends'
import { streamPlanProvider } from './stream_plan'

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
  /** A new object each time that hosts come to see the preview; undefined while they don't. */
  #look: object | undefined
  #media: LiveMedia | undefined
  /** The way by which the stream is on air, or comes there. */
  #ownership: MediaOwnership | undefined
  /** After a loss: the connection that is to take the place of `#ownership`. */
  #next: MediaOwnership | undefined
  /** A call has taken the camera, or the host has left. */
  #hasYielded = false
  #stopAsking = () => {}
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
    if (isSeen === (this.#look !== undefined)) return
    this.#look = isSeen ? {} : undefined
    if (isSeen && this.#isThere && this.state.phase === 'opening') void this.#open()
    else this.#heedLook()
  }

  /** Begins the stream, from the preview only: a second tap does nothing. */
  readonly goLive = async (title: string, visibility: LiveVisibility) => {
    if (this.state.phase !== 'preview') return
    if (this.#hasYielded) throw new CaptureBusy()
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
    this.#become({ phase: 'ended', endProgress: 'pending' })
    try {
      this.#release(this.#next)
      await Promise.all([this.#ownership?.end(), this.#giveBack()])
      this.#isOver()
    } catch (error) {
      this.#become({ endProgress: 'failed' })
      throw error
    }
  })

  /** The service has ended the stream. */
  readonly confirmEnd = async () => {
    this.#ownership = undefined
    this.#next = undefined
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
    this.#hasYielded = true
    const release = async () => this.#media?.leave()
    this.#presence.stop()
    this.#stopAsking()
    for (const stop of this.#stops) stop()
    this.#capture.retire(release).catch(error => reporter.reportError(error, 'releasing live host capture'))
    this.#release(this.#next)
    this.#release(this.#ownership)
  }

  /** The id of the connection by which the picture goes out. */
  get connectionId() {
    return this.#ownership?.connection.connectionId
  }

  // ---- inside ----

  get #isThere() {
    return this.isCurrent && !this.#hasYielded && this.state.phase !== 'ended'
  }

  #become(news: Partial<LiveHostState>) {
    if (this.isCurrent) this.state = { ...this.state, ...news }
  }

  #isOver() {
    this.#become({ phase: 'ended', endProgress: 'confirmed' })
    this.#needs.hasEnded()
  }

  #heedLook() {
    if (this.#look || !['opening', 'preview'].includes(this.state.phase)) return
    const media = this.#media
    this.#media = undefined
    this.#capture.deactivate()
    this.#become({ phase: 'opening', media: undefined })
    media?.leave().catch(error => reporter.reportError(error, 'closing the preview of a stream'))
  }

  async #open() {
    const look = this.#look
    const isWanted = () => this.#isThere && this.#look === look
    try {
      const media = await this.#needs.makeMedia()
      if (!isWanted()) return
      this.#media = media
      if (!(await this.#capture.activateAfterRecovery(isWanted))) return
      media.listenToDrops(() => void this.#return())
      this.focusChanged()
      media.show(this.#needs.own)
      await this.#needs.own.setCamera(true)
      if (isWanted()) this.#become({ phase: 'preview', media })
    } catch (error) {
      if (!isWanted()) return
      if (![CaptureBusy, CaptureError, LiveMediaException].some(known => error instanceof known))
        reporter.reportError(error, 'opening the camera for a stream')
      await this.#fail(error instanceof CaptureBusy ? error : new LiveHostTrouble('noCamera'))
    }
  }

  async #start(title: string, visibility: LiveVisibility) {
    this.#become({ phase: 'starting' })
    try {
      const { stream, connection, resumed } = await this.#needs.service.start(title, visibility)
      const ownership = ownershipOf(stream.id, connection, this.#needs)
      if (!this.#isThere) return this.#release(ownership)
      this.#ownership = ownership
      this.#become({ streamId: stream.id })
      if (visibility === 'inviteOnly' && stream.visibility !== visibility)
        throw new LiveMediaException('The API did not confirm the requested stream visibility')
      const isWanted = () => this.#isThere && this.state.phase === 'starting'
      const end = await goOnAir(ownership, {
        media: this.#media!,
        isWanted,
        prepare: async () => {
          if (resumed) await this.#chooseAsElsewhere(stream.id)
        },
      })
      if (!isWanted()) return
      if (end.outcome === 'refused') throw end.error
      if (end.outcome === 'gaveUp') {
        reportRecoveryExhausted(end.error, 'host/start')
        throw new LiveMediaException('Live publication did not recover')
      }
      // Viewers take the microphone of a new stream for on, and need not be told that.
      this.#isLive({ goesOn: resumed || !this.state.microphoneOn })
      if (resumed) this.#needs.tellOfReturn()
    } catch (error) {
      if (!this.#isThere) return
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
    const ownership = this.#ownership
    if (!ownership && error instanceof ApiException) {
      this.#become({ phase: 'preview' })
      this.#heedLook()
      throw error
    }
    const why = error instanceof UserFacingError ? error : new LiveHostTrouble('couldNotConnect')
    if (why !== error && !(error instanceof LiveMediaException))
      reporter.reportError(error, 'starting a stream')
    await this.#fail(why)
    this.#release(ownership)
    throw why
  }

  #isLive({ goesOn } = { goesOn: true }) {
    this.#become({ phase: 'live' })
    this.#stopAsking()
    this.#stopAsking = this.#needs.askBeforeEnd()
    if (goesOn) this.#tellMicrophone()
    // The room may be lost again by now: that is heard only of a stream on air.
    this.returned()
  }

  readonly #return = async () => {
    if (this.state.phase !== 'live' || !this.#isThere) return
    this.#become({ phase: 'reconnecting' })
    this.#presence.stop()
    const isWanted = () => this.#isThere && this.state.phase === 'reconnecting'
    const end = await returnOnAir(this.#ownership!, this.#needs, {
      media: this.#media!,
      isWanted,
      prepares: ownership => {
        this.#next = ownership
        // The stream has ended meanwhile, and nobody else would give this connection back.
        if (!isWanted()) this.#release(ownership)
      },
    })
    if (!isWanted()) return
    if (end.outcome === 'back') {
      this.#ownership = this.#next
      this.#next = undefined
      return this.#isLive()
    }
    if (end.outcome === 'gaveUp') {
      reportRecoveryExhausted(end.error, 'host/webrtc')
      return this.#lose(new LiveHostTrouble('connectionLost'))
    }
    if (end.outcome === 'refused')
      await (saysStreamEnded(end.error) ? this.confirmEnd() : this.#lose(end.error))
  }

  #stayPresent() {
    const { id, connection } = this.#ownership!
    const beat = async () =>
      this.#media!.isRoomConnected ? this.#needs.service.heartbeat(id, connection.connectionId) : undefined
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
    this.#ownership = undefined
    this.#release(this.#next)
    return this.#fail(why)
  }

  async #fail(endedBy: UserFacingError) {
    this.#become({ phase: 'ended', endedBy })
    await this.#giveBack().catch(error => reporter.reportError(error, 'releasing failed live host'))
  }

  async #giveBack() {
    this.#stopAsking()
    this.#presence.stop()
    await this.#media?.leave()
    this.#capture.deactivate()
  }

  /** Ends the stream, unless it is on air by another connection. Nobody waits for the answer. */
  #release(ownership: MediaOwnership | undefined) {
    ownership?.end().catch(error => {
      if (error instanceof ApiException) reporter.recordMessage(`stream ownership not released: ${error}`)
      else reporter.reportError(error, 'releasing a stream')
    })
  }

  readonly #yield = async () => {
    this.#hasYielded = true
    const { phase } = this.state
    if (phase === 'live' || phase === 'reconnecting')
      this.end().catch(error => reporter.recordMessage(`stream not ended for a call: ${error}`))
    else {
      if (phase !== 'ended') this.#become({ phase: 'ended', endedBy: new CaptureBusy() })
      // While the stream is starting, the service knows of it already.
      this.#release(this.#ownership)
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
      askBeforeEnd() {
        const question = () => ref.read(localizationsProvider).of(endQuestions).host
        // The browser asks before it closes the page.
        const stops = [askBeforeLeaving(), ref.read(endingsProvider.controller).add(question)]
        return () => {
          for (const stop of stops) stop()
        }
      },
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
