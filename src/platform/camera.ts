import { provider } from './container/container'
import { DeviceSwitch } from './device_switch'

/** 'denied': the member or the phone forbids it. 'unavailable': there is none, or somebody else holds it. */
export class CameraError extends Error {
  override readonly name = 'CameraError'

  constructor(
    readonly kind: 'denied' | 'unavailable',
    cause?: unknown,
  ) {
    super(`The camera is ${kind}`, { cause })
  }
}

/** Which one, and how good its picture should be. */
export interface CameraWish {
  readonly facing: 'user' | 'environment'
  readonly width: number
  readonly height: number
}

interface CameraUser {
  /** What it sees; nothing while it is off, or somebody else has it. */
  readonly see: (picture: MediaStream | undefined) => void
  readonly failed: (error: unknown) => void
}

/**
 * The phone's camera, for everybody here: a second picture would silence the first one, or be refused. Who has asked
 * last has it, and when they are done, who had it before.
 */
export class Camera {
  /** The latest is the last. */
  #asked: { readonly wish: CameraWish; readonly user: CameraUser }[] = []
  #seeing: CameraUser | undefined
  readonly #camera: DeviceSwitch<CameraWish, MediaStream>

  constructor(open: (wish: CameraWish) => Promise<MediaStream>) {
    this.#camera = new DeviceSwitch({
      open,
      close(picture) {
        for (const track of picture.getTracks()) track.stop()
      },
      watch(picture, lost) {
        for (const track of picture.getTracks())
          track.addEventListener('ended', () => lost(new CameraError('unavailable')))
      },
      settled: picture => {
        if (!picture) return
        this.#seeing = this.#asked.at(-1)!.user
        this.#seeing.see(picture)
      },
      failed: error => {
        const failed = this.#asked.pop()
        this.#follow()
        failed?.user.failed(error)
      },
    })
  }

  /** Returns what ends it. */
  ask(wish: CameraWish, user: CameraUser) {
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
    if (this.#seeing && this.#seeing !== latest?.user) {
      this.#seeing.see(undefined)
      this.#seeing = undefined
    }
    this.#camera.want(latest?.wish)
  }
}

async function openCamera({ facing, width, height }: CameraWish): Promise<MediaStream> {
  try {
    return await navigator.mediaDevices.getUserMedia({
      video: { facingMode: facing, width: { ideal: width }, height: { ideal: height } },
    })
  } catch (error) {
    if (!(error instanceof DOMException)) throw error
    throw new CameraError(error.name === 'NotAllowedError' ? 'denied' : 'unavailable', error)
  }
}

export const cameraProvider = provider('camera', () => new Camera(openCamera), { keepAlive: true })
