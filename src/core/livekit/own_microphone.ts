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
  #isOn = true
  #isHeld = false
  /** The member is to be heard from now on, if they want that. */
  #isDue = false

  constructor(
    device: LentDevice<'voice'>,
    private readonly listener: MicrophoneListener,
  ) {
    this.#device = new BorrowedDevice(device, {
      changed: listener.changed,
      lost: () => void this.#follow().catch(listener.lost),
    })
  }

  /** As the member wants it: true also while the microphone is yet to open. */
  get isOn() {
    return this.#isOn
  }

  /** Somebody else keeps the member silent. What the member wants meanwhile counts when that is over. */
  get isHeld() {
    return this.#isHeld
  }

  /** The track that the others are to hear. */
  get track() {
    return this.#isOn ? this.#device.track : undefined
  }

  /** Before it is due, this opens nothing. */
  async turn(on: boolean) {
    const { track } = this.#device
    this.#isOn = on
    // The track is silent at once, whatever the room is busy with.
    if (track) track.enabled = on
    this.listener.changed()
    await this.#follow()
  }

  /** Opens it if the member wants to be heard, and may. A refusal turns it off. */
  async open() {
    this.#isDue = true
    await this.#follow()
  }

  async #follow() {
    if (!this.#isOn || this.#isHeld || !this.#isDue || this.#device.track) return
    try {
      await this.#device.open('voice')
    } catch (error) {
      this.#isOn = false
      this.listener.changed()
      throw error
    }
  }

  /** Settles when the member can be heard again. */
  async hold(isHeld: boolean) {
    this.#isHeld = isHeld
    if (isHeld) this.#device.close()
    this.listener.changed()
    await this.#follow()
  }

  /** Gives the device back at once. */
  close() {
    this.#isDue = false
    this.#device.close()
  }
}
