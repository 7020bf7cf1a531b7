import { BorrowedDevice } from '@/platform/capture/borrowed_device'
import type { CameraWish } from '@/platform/capture/devices'
import type { LentDevice } from '@/platform/capture/lent_device'
import { shared } from '../runs'
import type { RoomVideo } from './room_video'

interface CameraListener {
  /** The camera gives another track or video now, or none. */
  changed(): void
  /** The camera has ended by itself, and could not be opened again. */
  lost(error: unknown): void
}

const quality = { width: 1280, height: 720 }

/** The member's camera, as a room gets it and as they see themselves. */
export class OwnCamera {
  readonly #device: BorrowedDevice<CameraWish>
  #facing: CameraWish['facing'] = 'user'
  #isTurning = false
  #picture: OwnPicture | undefined

  constructor(
    device: LentDevice<CameraWish>,
    private isOn: boolean,
    private readonly listener: CameraListener,
  ) {
    this.#device = new BorrowedDevice(device, {
      changed: () => {
        const { track } = this.#device
        this.#picture = track && new OwnPicture(track)
        listener.changed()
      },
      // A phone may take the camera away for a while, and gives it back when it is asked.
      lost: () => void this.open().catch(listener.lost),
    })
  }

  get track() {
    return this.#device.track
  }

  get video(): RoomVideo | undefined {
    if (!this.#picture) return undefined
    // Some cameras don't say whether they face their owner: then the wish that opened them counts.
    const facing = this.#picture.source.getSettings().facingMode ?? this.#facing
    return { track: this.#picture, mirrored: facing === 'user', hidden: this.#isTurning }
  }

  async turn(on: boolean) {
    this.isOn = on
    if (on) await this.open()
    else this.close()
  }

  /** Opens it if the member wants to be seen. A refusal turns it off. */
  async open() {
    if (!this.isOn || this.track) return
    try {
      await this.#device.open({ facing: this.#facing, ...quality })
    } catch (error) {
      this.isOn = false
      throw error
    }
  }

  /** Gives the device back at once. */
  close() {
    this.#device.close()
  }

  /** Changes to the other camera, at the front or the back. The picture is hidden meanwhile. */
  readonly flip = shared(async () => {
    const before = this.#facing
    // Noted first: if the camera has to be opened anew meanwhile, it is this one.
    this.#facing = before === 'user' ? 'environment' : 'user'
    this.#turn(true)
    try {
      await this.#device.open({ facing: this.#facing, ...quality })
    } catch (error) {
      this.#facing = before
      throw error
    } finally {
      this.#turn(false)
    }
  })

  #turn(isTurning: boolean) {
    this.#isTurning = isTurning
    this.listener.changed()
  }
}

/** Shows a camera's track without its way through a room. */
class OwnPicture {
  constructor(readonly source: MediaStreamTrack) {}

  attach(element: HTMLMediaElement) {
    element.srcObject = new MediaStream([this.source])
    element.play().catch(() => {})
    return element
  }

  detach(element: HTMLMediaElement) {
    element.srcObject = null
    return element
  }
}
