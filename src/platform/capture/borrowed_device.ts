import type { LentDevice } from './lent_device'

interface Heard {
  /** The device gives another track now, or none. */
  readonly changed: () => void
  /** The device has ended by itself: another app took it, or it was unplugged. */
  readonly lost: (error: unknown) => void
}

/** A device in the hands of one who needs it for a while. */
export class BorrowedDevice<Wish> {
  #ends: (() => void)[] = []
  #waiting: { readonly settle: () => void; readonly fail: (error: unknown) => void }[] = []
  #track: MediaStreamTrack | undefined

  constructor(
    private readonly device: LentDevice<Wish>,
    private readonly heard: Heard,
  ) {}

  /** Undefined while the device is off, or somebody else has it. */
  get track() {
    return this.#track
  }

  /**
   * Settles when it has come, or was closed meanwhile. What was there before stays until then, and comes back after a
   * failure.
   */
  open(wish: Wish): Promise<void> {
    return new Promise((settle, fail) => {
      this.#waiting.push({ settle, fail })
      this.#ends.push(this.device.ask(wish, this.#user))
    })
  }

  /** Gives the device back at once, also while it is still being opened. */
  close() {
    for (const end of this.#ends.splice(0)) end()
    for (const { settle } of this.#waiting.splice(0)) settle()
  }

  readonly #user = {
    receive: (track: MediaStreamTrack | undefined) => {
      const isNew = track !== this.#track
      this.#track = track
      if (track) {
        const before = this.#ends.splice(0, this.#ends.length - 1)
        for (const end of before) end()
        for (const { settle } of this.#waiting.splice(0)) settle()
      }
      if (isNew) this.heard.changed()
    },
    failed: (error: unknown) => {
      this.#ends.pop()
      const waiting = this.#waiting.splice(0)
      for (const { fail } of waiting) fail(error)
      if (waiting.length === 0) this.heard.lost(error)
    },
  }
}
