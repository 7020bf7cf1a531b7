import { BorrowedDevice } from '@/platform/capture/borrowed_device'
import type { LentDevice } from '@/platform/capture/lent_device'

interface MicrophoneListener {
  /** The microphone was switched on or off, or another one has taken its place. */
  changed(): void
  /** The microphone has ended by itself, and there is no other one. */
  lost(error: unknown): void
}

/** The member's voice, as a room gets it. Off, it only sends nothing: to open it again may take a question. */
export class OwnMicrophone {
  readonly #device: BorrowedDevice<'voice'>
  #isOn: boolean

  constructor(
    device: LentDevice<'voice'>,
    isOn: boolean,
    private readonly listener: MicrophoneListener,
  ) {
    this.#isOn = isOn
    this.#device = new BorrowedDevice(device, {
      changed: listener.changed,
      lost: () => void this.open().catch(listener.lost),
    })
  }

  /** As the member wants it: true also while the microphone is yet to open. */
  get isOn() {
    return this.#isOn
  }

  /** The track that the others are to hear. */
  get track() {
    return this.#isOn ? this.#device.track : undefined
  }

  async turn(on: boolean) {
    const { track } = this.#device
    this.#isOn = on
    // The track is silent at once, whatever the room is busy with.
    if (track) track.enabled = on
    this.listener.changed()
    if (on && !track) await this.open()
  }

  async open() {
    try {
      await this.#device.open('voice')
    } catch (error) {
      this.#isOn = false
      this.listener.changed()
      throw error
    }
  }

  close() {
    this.#device.close()
  }
}
