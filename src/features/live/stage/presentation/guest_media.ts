import type { OwnMedia } from '@/core/livekit/own_media'
import { GuestTrouble } from '../../domain/guest_trouble'
import type { LiveMedia } from '../../domain/live_media'

/** What the others get of a guest, from the moment on in which camera or microphone may be open. */
export interface OnAir {
  /** Nothing of theirs has arrived at the others yet. */
  readonly isConnecting: boolean
  /** As the guest wants it, also while they are muted. */
  readonly microphoneOn: boolean
  /** Whether the host has muted the guest. */
  readonly isMuted: boolean
  readonly cameraOn: boolean
  /** The camera is being opened or closed. */
  readonly isCameraTurning: boolean
}

interface Needs {
  readonly memberId: string
  readonly changed: () => void
  /** Has the member asked before something else takes them off air, until the returned function is called. */
  readonly askBeforeEnd: () => () => void
}

/** A guest as the others see and hear them, by the media that bring the stream here. */
export class GuestMedia {
  #isCameraTurning = false
  #isConnecting = true
  #isOver = false
  #tellEnd = () => {}
  readonly #end = new Promise<void>(settle => {
    this.#tellEnd = settle
  })
  readonly #stops: (() => void)[] = []

  constructor(
    readonly media: LiveMedia,
    private readonly own: OwnMedia,
    private readonly needs: Needs,
  ) {}

  get state(): OnAir {
    const { microphoneOn, isHeld, cameraOn } = this.own
    const [isConnecting, isCameraTurning] = [this.#isConnecting, this.#isCameraTurning]
    return { isConnecting, microphoneOn, isMuted: isHeld, cameraOn, isCameraTurning }
  }

  async begin() {
    const { own, media, needs } = this
    this.#stops.push(own.changes.listen(needs.changed))
    // The room may let the guest wait. If they leave meanwhile, this is over, and they begin anew when they come back.
    await Promise.race([this.#end, media.goOnAir(needs.memberId, own)])
    if (this.#isOver) return
    this.#isConnecting = false
    this.#stops.push(needs.askBeforeEnd())
  }

  /** The devices are free at once. */
  end() {
    this.#isOver = true
    this.#tellEnd()
    for (const stop of this.#stops) stop()
    this.media.leaveAir()
  }

  async toggleCamera() {
    if (this.#isCameraTurning) return
    const on = !this.own.cameraOn
    this.#turn(true)
    try {
      await this.own.setCamera(on)
    } catch (error) {
      if (!this.#isOver) throw new GuestTrouble(on ? 'cameraNotOn' : 'cameraNotOff', error)
    } finally {
      this.#turn(false)
    }
  }

  #turn(isTurning: boolean) {
    this.#isCameraTurning = isTurning
    this.needs.changed()
  }
}
