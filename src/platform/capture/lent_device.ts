import { DeviceSwitch } from './device_switch'

/** 'denied': the member or the phone forbids it. 'unavailable': there is none, or somebody else holds it. */
export class CaptureError extends Error {
  override readonly name = 'CaptureError'

  constructor(
    readonly kind: 'denied' | 'unavailable',
    cause?: unknown,
  ) {
    super(`The device is ${kind}`, { cause })
  }
}

interface DeviceUser {
  /** Gets the track of the device; undefined while it is off, or somebody else has it. */
  readonly receive: (track: MediaStreamTrack | undefined) => void
  readonly failed: (error: unknown) => void
}

/**
 * The phone's camera or microphone, for everybody here: a second use would silence the first one, or be refused. Who
 * has asked last has it, and when they are done, who had it before.
 */
export class LentDevice<Wish> {
  /** Who wants the device, in the order in which they asked: the last one has it. */
  #asked: { readonly wish: Wish; readonly user: DeviceUser }[] = []
  #receiving: DeviceUser | undefined
  readonly #device: DeviceSwitch<Wish, MediaStreamTrack>

  constructor(open: (wish: Wish) => Promise<MediaStreamTrack>) {
    this.#device = new DeviceSwitch({
      open,
      close: track => track.stop(),
      watch: (track, lost) =>
        track.addEventListener('ended', () => lost(new CaptureError('unavailable')), { once: true }),
      settled: track => {
        if (!track) return
        this.#receiving = this.#asked.at(-1)!.user
        this.#receiving.receive(track)
      },
      failed: error => {
        const failed = this.#asked.pop()
        this.#follow()
        failed?.user.failed(error)
      },
    })
  }

  /** Returns what gives the device back. Who asks again, for something else, keeps what they had until then. */
  ask(wish: Wish, user: DeviceUser) {
    const asked = { wish, user }
    this.#asked.push(asked)
    this.#follow()
    return () => {
      this.#asked = this.#asked.filter(each => each !== asked)
      this.#follow()
    }
  }

  #follow() {
    const latest = this.#asked.at(-1)
    if (this.#receiving && this.#receiving !== latest?.user) {
      this.#receiving.receive(undefined)
      this.#receiving = undefined
    }
    this.#device.want(latest?.wish)
  }
}
