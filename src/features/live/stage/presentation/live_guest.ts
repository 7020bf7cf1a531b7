import { endingsProvider } from '@/app/widgets/dialogs/endings'
import { Attempt } from '@/core/attempt'
import { sessionUserIdProvider } from '@/core/auth/session'
import { feedbackProvider } from '@/core/errors/feedback'
import { reporter } from '@/core/errors/reporter'
import { type UserFacingError, userFacingMessage } from '@/core/errors/user_facing_error'
import { localizationsProvider } from '@/core/l10n/localizations'
import { texts } from '@/core/l10n/texts'
import {
  CaptureBusy,
  captureCoordinatorProvider,
  type LiveCaptureRegistration,
} from '@/core/livekit/capture_coordinator'
import { type OwnMedia, ownMediaFactoryProvider } from '@/core/livekit/own_media'
import { RefreshQueue } from '@/core/values/refresh_queue'
import { Controller, controllerFamily } from '@/platform/container/container'
import { lifecycleProvider } from '@/platform/page/lifecycle'
import { swallowRestOfDoubleTap } from '@/platform/touch/double_tap'
import { GuestTrouble } from '../../domain/guest_trouble'
import { liveLimitsProvider } from '../../domain/live_limits'
import { isRoomMedia, type LiveMedia } from '../../domain/live_media'
import type { LiveRoomState } from '../../domain/live_room_state'
import type { LiveViewing } from '../../domain/live_viewing'
import { endQuestions } from '../../presentation/end_questions'
import { isOnScreenProvider, livePlaybackFocusProvider } from '../../presentation/live_playback_focus'
import { liveRoomProvider } from '../../presentation/live_room'
import { liveViewerProvider } from '../../presentation/live_viewer'
import { openStreamsProvider } from '../../presentation/open_streams'
import { type OwnStanding, ownStandingProvider } from '../../presentation/own_standing'
import { stageRepositoryProvider } from '../data/stage_repository'
import { askForDevices, type GuestMode } from './asked_devices'
import { GuestMedia, type OnAir } from './guest_media'
import { SeatPresence } from './seat_presence'

type News = 'heard' | 'mayTalk' | 'waits' | 'staysOff' | 'offAir'

interface Needs {
  readonly memberId: string
  readonly standing: OwnStanding
  readonly heartbeat: () => Promise<unknown>
  readonly registerCapture: (yieldCapture: () => Promise<void>) => LiveCaptureRegistration
  readonly makeOwn: (how: { isSeen: boolean }) => OwnMedia
  /** In milliseconds. */
  readonly heartbeatInterval: () => number
  readonly viewing: () => LiveViewing
  /** Whether the member sees the stream, on its screen or in a small window. */
  readonly isSeen: () => boolean
  /** Whether the stream lies open before the member, who is seen and heard for the first time only there. */
  readonly isOnScreen: () => boolean
  /** Opens the stream anew, by its room: who watches it as a playlist can't be seen or heard. */
  readonly joinAnew: () => void
  /** Has the member asked before something else takes them off air, until the returned function is called. */
  readonly askBeforeEnd: () => () => void
  readonly tell: (trouble: UserFacingError) => void
  /** Says what was decided about the member, over any screen: they may not look at the stream now. */
  readonly tellNews: (news: News, overtaken: AbortSignal) => void
}

const guestTexts = texts({
  en: {
    heard: 'You can be heard again',
    mayTalk: 'The host has unmuted you. Your mic is still off',
    waits: "You'll be heard as soon as the host unmutes you",
    staysOff: 'Your mic stays off, also when the host unmutes you',
    offAir: "You're no longer on air",
  },
  ru: {
    heard: 'Вас снова слышно',
    mayTalk: 'Ведущий разрешил вам говорить. Ваш микрофон пока выключен',
    waits: 'Вас услышат, как только ведущий включит ваш микрофон',
    staysOff: 'Ваш микрофон останется выключенным, даже если ведущий разрешит говорить',
    offAir: 'Вы больше не в эфире',
  },
})

type Room = Pick<LiveRoomState, 'mutedGuestIds' | 'ended'>

/**
 * Somebody in the audience, on their way to the stage, there, and back. Camera and microphone are open while the member
 * has said so on this device and the service lets them stand there, and in no other moment. Neither opens while the app
 * is put away: whoever asked an hour ago may think of something else by now.
 */
export class LiveGuest extends Controller<OnAir | undefined> {
  readonly #needs: Needs
  readonly #streamId: string
  readonly #capture: LiveCaptureRegistration
  readonly #presence: SeatPresence
  #room: Room | undefined
  /** The attempt to join that is under way. */
  #errand: Attempt | undefined
  /** What the member sends, from their choice to come on stage until they leave it. */
  #own: OwnMedia
  #onAir: GuestMedia | undefined
  /** Since they came on stage, the member has been seen or heard. */
  #hasBegun = false
  #hasJoinedAnew = false
  /** Aborted when what was told last is no longer so. */
  #lastNews = new AbortController()

  constructor(streamId: string, needs: Needs) {
    super(undefined)
    this.#streamId = streamId
    this.#needs = needs
    const { standing } = needs
    this.#own = needs.makeOwn({ isSeen: false })
    this.#presence = new SeatPresence(needs.heartbeat, standing)
    this.#capture = needs.registerCapture(async () => {
      // Who has only asked the host uses no devices yet, and can go on waiting during a call.
      if (standing.state !== 'asked') this.leave()
      await this.#steps.request()
    })
  }

  /** Asks the host, or accepts their invitation. `how`: which of both the member has chosen. */
  readonly join = async (mode: GuestMode, how: 'ask' | 'accept') => {
    const { standing } = this.#needs
    if (this.#errand || !this.isCurrent || !(standing.state === 'none' || standing.state === 'invited'))
      return
    const mayCome = () => {
      if (how === 'accept' && standing.state === 'none') throw new GuestTrouble('notInvited')
    }
    mayCome()
    const errand = new Attempt()
    this.#errand = errand
    errand.atEnd(() => {
      this.#errand = undefined
      if (!this.#onAir) this.#capture.deactivate()
    })
    try {
      // Who has gone away meanwhile, or taken a call, doesn't want to join any more.
      if (!(await this.#capture.activateAfterRecovery(() => !errand.isOver))) return
      const own = this.#needs.makeOwn({ isSeen: mode === 'camera' })
      this.#own = own
      try {
        await askForDevices(own)
        if (errand.isOver) return
        mayCome()
        // The host may have invited the member while the browser asked for the devices.
        if (standing.state === 'invited') {
          await standing.accept()
          await this.#steps.request()
        } else {
          own.close()
          await standing.ask()
        }
      } finally {
        if (!this.#onAir) own.close()
      }
    } finally {
      errand.end()
    }
  }

  readonly decline = () => {
    swallowRestOfDoubleTap()
    return this.#needs.standing.decline()
  }

  readonly withdrawAsk = () => {
    // The button "Ask to join" appears under the finger, and a double tap would press it.
    swallowRestOfDoubleTap()
    this.leave()
  }

  /** Needs no answer: the service soon frees a seat of which it hears nothing. `closing`: the page closes, too. */
  readonly leave = ({ closing = false } = {}) => {
    this.#errand?.end()
    this.#capture.deactivate()
    this.#own.close()
    this.#release()
    this.#needs.standing.leave({ closing })
    void this.#steps.request()
  }

  /** Who is muted by the host chooses how it is after that: nobody else opens a microphone against their will. */
  readonly toggleMicrophone = async () => {
    if (!this.#onAir) return
    const on = !this.#own.microphoneOn
    this.#lastNews.abort()
    if (this.#own.isHeld) this.#tellNews(on ? 'waits' : 'staysOff')
    await this.#own.setMicrophone(on)
  }

  readonly toggleCamera = async () => this.#onAir?.toggleCamera()

  readonly flipCamera = () => this.#own.flipCamera()

  roomChanged(room: Room | undefined) {
    this.#room = room
    if (room?.ended) this.#needs.standing.forget()
    this.lookAgain()
  }

  /** The stream comes by another way, or not at all, or the member looks at it again. */
  viewingChanged() {
    const viewing = this.#needs.viewing()
    if (viewing.phase === 'lost') {
      // Another device of the member has the stream, and perhaps the seat: that must not be given back from here.
      if (viewing.error?.code === 'live_elsewhere') this.#needs.standing.forget()
      // Who doesn't watch the stream any more can't be on its stage.
      this.leave()
    }
    this.lookAgain()
  }

  /** Closes devices at once where they must not be open. Whatever opens them waits its turn in `#steps`. */
  lookAgain() {
    if (this.#onAir && this.#onAir.media !== this.#wanted) {
      this.#release()
      // Members who leave by themselves have released their devices before, and don't get here.
      if (this.#needs.standing.state === 'none' && !this.#room?.ended) this.#tellNews('offAir')
    }
    const isMuted = this.#room?.mutedGuestIds.includes(this.#needs.memberId) ?? false
    // That they can be heard again counts only once they see the stream.
    if (isMuted !== this.#own.isHeld && (isMuted || this.#needs.isSeen())) void this.#heedMute(isMuted)
    void this.#steps.request()
  }

  override dispose() {
    this.leave({ closing: true })
    this.#presence.stop()
    this.#capture
      .retire(async () => this.#release())
      .catch(error => reporter.reportError(error, 'releasing a live guest'))
  }

  // ---- inside ----

  get #isOnStage() {
    return this.isCurrent && this.#needs.standing.state === 'onAir' && !this.#room?.ended
  }

  /** The media by which the member is to be seen and heard; undefined while they are not to be. */
  get #wanted() {
    const viewing = this.#needs.viewing()
    if (!this.#isOnStage || viewing.phase !== 'watching') return undefined
    return isRoomMedia(viewing.media) ? viewing.media : undefined
  }

  get #mayOpen() {
    return this.#needs.isSeen() && (this.#hasBegun || this.#needs.isOnScreen())
  }

  readonly #steps = new RefreshQueue(async () => {
    const media = this.#wanted
    if (!this.#isOnStage) {
      this.#hasBegun = false
      this.#hasJoinedAnew = false
      this.#presence.stop()
      if (!this.#errand) this.#capture.deactivate()
      return
    }
    if (media) {
      if (!this.#onAir && this.#mayOpen) await this.#send(media)
    } else if (this.#needs.viewing().phase === 'watching' && !this.#hasJoinedAnew) {
      this.#hasJoinedAnew = true
      this.#needs.joinAnew()
    }
  })

  async #send(media: LiveMedia) {
    const isWanted = () => this.#wanted === media
    // Another device may have taken the seat since.
    await this.#presence.confirm()
    if (!isWanted()) return
    const onAir = new GuestMedia(media, this.#own, {
      memberId: this.#needs.memberId,
      changed: () => this.#show(),
      askBeforeEnd: this.#needs.askBeforeEnd,
    })
    try {
      const mayOpen = () => isWanted() && this.#mayOpen
      if (!(await this.#capture.activateAfterRecovery(mayOpen))) return
      this.#onAir = onAir
      this.#lastNews.abort()
      this.#hasBegun = true
      this.#show()
      await onAir.begin()
    } catch (error) {
      const isNews = isWanted()
      this.#release()
      if (!isNews) return
      reporter.recordMessage(`live ${this.#streamId}: not on air: ${error}`)
      this.#needs.tell(error instanceof CaptureBusy ? error : new GuestTrouble('notOnAir', error))
      return this.leave()
    }
    // The member has left the air meanwhile. If they are back already, the next step begins anew.
    if (onAir !== this.#onAir) return
    this.#show()
    this.#presence.keep(this.#needs.heartbeatInterval(), () => media.isRoomConnected)
  }

  async #heedMute(isMuted: boolean) {
    const onAir = this.#onAir
    this.#lastNews.abort()
    try {
      await this.#own.hold(isMuted)
      // Who has turned the microphone off for themselves meanwhile stays silent.
      if (!isMuted && onAir && onAir === this.#onAir && !this.#own.isHeld)
        this.#tellNews(this.#own.microphoneOn ? 'heard' : 'mayTalk')
    } catch (error) {
      reporter.reportError(error, 'restoring a guest microphone')
    }
  }

  #tellNews(news: News) {
    this.#lastNews.abort()
    this.#lastNews = new AbortController()
    this.#needs.tellNews(news, this.#lastNews.signal)
  }

  #show() {
    if (this.isCurrent) this.state = this.#onAir?.state
  }

  #release() {
    if (this.#onAir) this.#lastNews.abort()
    this.#onAir?.end()
    this.#onAir = undefined
    this.#show()
  }
}

export const liveGuestProvider = controllerFamily(
  'liveGuest',
  (ref, streamId: string) => {
    const room = liveRoomProvider(streamId)
    const viewer = liveViewerProvider(streamId)
    const lifecycle = ref.watch(lifecycleProvider)
    const capture = ref.watch(captureCoordinatorProvider)
    const standing = ownStandingProvider(streamId)
    const service = ref.watch(stageRepositoryProvider)
    const guest = new LiveGuest(streamId, {
      memberId: ref.watch(sessionUserIdProvider) ?? '',
      standing: ref.watch(standing.controller),
      heartbeat: () => service.heartbeat(streamId),
      registerCapture: yieldCapture => capture.registerLive(yieldCapture),
      makeOwn: ref.watch(ownMediaFactoryProvider),
      heartbeatInterval: () => ref.read(liveLimitsProvider).heartbeatIntervalMs,
      viewing: () => ref.read(viewer),
      isSeen: () => ref.read(livePlaybackFocusProvider(streamId)).keepsConnection,
      isOnScreen: () => ref.read(isOnScreenProvider(streamId)),
      joinAnew: () => void ref.read(viewer.controller).joinAnew(),
      askBeforeEnd: () =>
        ref.read(endingsProvider.controller).add(() => {
          const { guest, goingOn } = ref.read(localizationsProvider).of(endQuestions)
          return { ...guest, message: goingOn }
        }),
      tell: trouble =>
        void ref.read(feedbackProvider).show(userFacingMessage(ref.read(localizationsProvider), trouble)),
      tellNews: (news, overtaken) =>
        void ref
          .read(feedbackProvider)
          .show(ref.read(localizationsProvider).of(guestTexts)[news], undefined, overtaken),
    })
    guest.roomChanged(ref.read(room).value)
    ref.listen(room, ({ value }) => guest.roomChanged(value))
    ref.listen(standing, () => guest.lookAgain())
    ref.listen(viewer, () => guest.viewingChanged())
    ref.listen(livePlaybackFocusProvider(streamId), () => guest.viewingChanged())
    ref.listen(isOnScreenProvider(streamId), () => guest.lookAgain())
    // Whoever watches something else stands on no stage.
    ref.listen(openStreamsProvider, open => {
      if (!open.some(each => each.streamId === streamId)) guest.leave()
    })
    ref.onDispose(lifecycle.listen(() => lifecycle.state === 'frozen' && guest.leave({ closing: true })))
    return guest
  },
  { endsWhenLeft: true },
)
