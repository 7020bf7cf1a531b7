import { reporter } from '@/core/errors/reporter'
import { askBeforeLeaving } from '@/platform/page/leaving'
import type { LiveMedia } from '../../domain/live_media'
import { GuestTrouble } from '../domain/guest_trouble'

/** What the others get of a guest, from the moment on in which camera or microphone may be open. */
export interface OnAir {
  /** Nothing of theirs has arrived at the others yet. */
  readonly isConnecting: boolean
  readonly microphoneOn: boolean
  /** Whether the host has muted the guest. */
  readonly isMuted: boolean
  readonly cameraOn: boolean
  /** The camera is being opened or closed. */
  readonly isCameraTurning: boolean
}

interface Needs {
  readonly memberId: string
  /** What the guest wants to send. It holds for the next media, too, after a lost line. */
  readonly wishes: { camera: boolean; microphone: boolean }
  readonly isMuted: () => boolean
  readonly changed: () => void
  /** The host has ended the mute, and the guest can be heard again. */
  readonly heard: () => void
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
    private readonly needs: Needs,
  ) {}

  get state(): OnAir {
    const { memberId, wishes, isMuted } = this.needs
    return {
      isConnecting: this.#isConnecting,
      microphoneOn: wishes.microphone,
      isMuted: isMuted(),
      cameraOn: this.media.videos.guests[memberId] !== undefined,
      isCameraTurning: this.#isCameraTurning,
    }
  }

  async begin() {
    const { memberId, wishes, isMuted, changed } = this.needs
    const microphone = wishes.microphone && !isMuted()
    // The room may let the guest wait. If they leave meanwhile, this is over, and they begin anew when they come back.
    await Promise.race([this.#end, this.media.goOnAir(memberId, { camera: wishes.camera, microphone })])
    if (this.#isOver) return this.media.leaveAir()
    this.#isConnecting = false
    this.#stops.push(
      askBeforeLeaving(),
      this.media.listenToVideos(changed),
      this.media.listenToDrops(drop => {
        if (drop === 'microphone') this.#microphoneIs(false)
        if (drop === 'camera') wishes.camera = false
      }),
    )
  }

  /** The devices are free at once. */
  end() {
    this.#isOver = true
    this.#tellEnd()
    for (const stop of this.#stops) stop()
    this.media.leaveAir()
  }

  async toggleMicrophone() {
    const on = !this.needs.wishes.microphone
    if (this.needs.isMuted()) return
    // Noted first: if the line is lost now, the next media must not open the microphone again.
    if (!on) this.#microphoneIs(false)
    await this.media.setMicrophone(on)
    if (on) this.#microphoneIs(true)
  }

  async toggleCamera() {
    if (this.#isCameraTurning) return
    const { wishes, changed } = this.needs
    const on = !this.state.cameraOn
    wishes.camera = on
    this.#isCameraTurning = true
    changed()
    try {
      await this.media.setCamera(on)
    } catch (error) {
      wishes.camera = false
      if (!this.#isOver) throw new GuestTrouble(on ? 'cameraNotOn' : 'cameraNotOff', error)
    } finally {
      this.#isCameraTurning = false
      changed()
    }
  }

  /** The host has muted the guest, or lets them be heard again. */
  async heedMute() {
    const { wishes, isMuted, changed, heard } = this.needs
    changed()
    if (isMuted()) return this.media.closeMicrophone()
    try {
      await this.media.setMicrophone(wishes.microphone)
      if (!this.#isOver && wishes.microphone && !isMuted()) heard()
    } catch (error) {
      reporter.reportError(error, 'restoring a guest microphone')
      this.#microphoneIs(false)
    }
  }

  #microphoneIs(on: boolean) {
    if (this.#isOver) return
    this.needs.wishes.microphone = on
    this.needs.changed()
  }
}
