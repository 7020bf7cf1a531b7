import { provider } from '@/platform/container/container'
import { reporter } from '../errors/reporter'
import { UserFacingError } from '../errors/user_facing_error'
import type { AppLocalizations } from '../l10n/localizations'
import { texts } from '../l10n/texts'
import { appForegroundProvider } from '../lifecycle/app_foreground'
import { inCallProvider } from '../lifecycle/playback_focus'
import { once, shared } from '../runs'

type Step = () => Promise<unknown>

/** Somebody else has camera and microphone. */
export class CaptureBusy extends UserFacingError {
  override readonly name = 'CaptureBusy'

  text(l10n: AppLocalizations) {
    return l10n.of(captureTexts).busy
  }
}

/** A claim to camera and microphone, until they are given back. If that fails, it stays to be tried again. */
abstract class CaptureClaim {
  #giveBack: Step | undefined

  /** The claim counts no more, but it may still hold the devices. */
  get isOver() {
    return this.#giveBack !== undefined
  }

  protected endBy(giveBack: Step): Promise<void> {
    this.#giveBack ??= giveBack
    return this.finish()
  }

  /** Gives camera and microphone back. Only for a call or stream that is over. */
  readonly finish = once(async () => {
    await this.beforeEnd()
    await this.#giveBack!()
    this.ended()
  })

  protected async beforeEnd() {}
  protected abstract ended(): void
}

/** A call's claim. From the first moment on no live stream can begin to send. */
export class CallCaptureReservation extends CaptureClaim {
  #acquiring: Promise<void> | undefined

  constructor(
    private readonly takeFromStreams: () => Promise<void>,
    protected readonly ended: () => void,
  ) {
    super()
  }

  /** Settles when nobody else has the devices. A reservation that has failed is of no use any more. */
  async acquire(): Promise<void> {
    if (this.isOver) throw new CaptureBusy()
    await (this.#acquiring ??= this.takeFromStreams())
  }

  /** `closeMedia` is run again whenever somebody needs the devices, until it succeeds. */
  release(closeMedia: Step) {
    return this.endBy(closeMedia)
  }

  protected override async beforeEnd() {
    await this.#acquiring?.catch(() => {})
  }
}

interface StreamsSteps {
  /** Gives camera and microphone up to a call. */
  readonly yieldCapture: Step
  readonly mayActivate: () => boolean
  readonly recover: () => Promise<void>
  readonly ended: () => void
}

/** A live stream's claim, for as long as its session lasts. */
export class LiveCaptureRegistration extends CaptureClaim {
  #isActive = false

  constructor(private readonly steps: StreamsSteps) {
    super()
  }

  /** Whether this call or stream may use camera and microphone. */
  get isActive() {
    return this.#isActive
  }

  activate() {
    if (this.isOver || !this.steps.mayActivate()) throw new CaptureBusy()
    this.#isActive = true
  }

  /** Whether the stream is still wanted by then, and so active. */
  async activateAfterRecovery(isWanted: () => boolean): Promise<boolean> {
    await this.steps.recover()
    if (!isWanted()) return false
    this.activate()
    return true
  }

  deactivate() {
    this.#isActive = false
  }

  /** Ends the claim for good. `release` is run again whenever somebody needs the devices, until it succeeds. */
  retire(release: Step) {
    return this.endBy(release)
  }

  /** Settles when a call may have the devices. */
  readonly makeWay = shared(async () => {
    if (this.isOver && !this.#isActive) return
    if (!this.isOver) await this.steps.yieldCapture()
    if (this.isOver) await this.finish()
  })

  protected ended() {
    this.#isActive = false
    this.steps.ended()
  }
}

/**
 * Who may use the phone's camera and microphone for others to see and hear: a call always wins, and of the live
 * streams only one at a time.
 */
export class CaptureCoordinator {
  readonly #calls = new Set<CallCaptureReservation>()
  readonly #streams = new Set<LiveCaptureRegistration>()

  constructor(private readonly onCallCapture: (isInCall: boolean) => void) {}

  reserveForCall(): CallCaptureReservation {
    const call = new CallCaptureReservation(this.#takeFromStreams, () => {
      this.#calls.delete(call)
      if (this.#calls.size === 0) this.onCallCapture(false)
    })
    this.#calls.add(call)
    if (this.#calls.size === 1) this.onCallCapture(true)
    return call
  }

  registerLive(yieldCapture: Step): LiveCaptureRegistration {
    const stream = new LiveCaptureRegistration({
      yieldCapture,
      mayActivate: () =>
        this.#calls.size === 0 && [...this.#streams].every(each => each === stream || !each.isActive),
      recover: this.recoverCaptureDevices,
      ended: () => this.#streams.delete(stream),
    })
    this.#streams.add(stream)
    return stream
  }

  /** Gives back the devices that could not be given back before. */
  async recoverPendingReleases(): Promise<void> {
    const pending = [...this.#calls, ...this.#streams].filter(each => each.isOver)
    const endings = await Promise.allSettled(pending.map(each => each.finish()))
    const failure = endings.find(each => each.status === 'rejected')
    if (failure) throw failure.reason
  }

  readonly recoverCaptureDevices = async () => {
    try {
      await this.recoverPendingReleases()
    } catch (error) {
      reporter.reportError(error, 'recovering capture devices')
      throw new CaptureBusy()
    }
  }

  readonly #takeFromStreams = async () => {
    await this.recoverCaptureDevices()
    for (const stream of [...this.#streams]) await stream.makeWay()
  }
}

export const captureCoordinatorProvider = provider(
  'captureCoordinator',
  ref => {
    const inCall = ref.read(inCallProvider.controller)
    const coordinator = new CaptureCoordinator(isInCall => {
      if (ref.isCurrent) inCall.set(isInCall)
    })
    ref.listen(appForegroundProvider, isInFront => {
      if (!isInFront) return
      coordinator
        .recoverPendingReleases()
        .catch(error => reporter.reportError(error, 'recovering call media release'))
    })
    return coordinator
  },
  { keepAlive: true },
)

const captureTexts = texts({
  en: {
    busy: 'Finish your current call or leave the live stream before using the camera and microphone.',
  },
  ru: {
    busy: 'Завершите текущий звонок или выйдите из эфира, чтобы использовать камеру и микрофон.',
  },
})
