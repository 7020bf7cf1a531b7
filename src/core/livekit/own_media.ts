import { type CameraWish, cameraProvider, microphoneProvider } from '@/platform/capture/devices'
import type { LentDevice } from '@/platform/capture/lent_device'
import { provider } from '@/platform/container/container'
import { reporter } from '../errors/reporter'
import { Events } from '../events'
import type { MediaRoom } from './media_room'
import { OwnCamera } from './own_camera'
import { OwnMicrophone } from './own_microphone'

export type OwnDevice = 'microphone' | 'camera'

export interface Devices {
  readonly microphone: LentDevice<'voice'>
  readonly camera: LentDevice<CameraWish>
}

/** What it needs of a `MediaRoom`. */
export type ReceivingRoom = Pick<MediaRoom, 'isConnected'> &
  Record<OwnDevice, Pick<MediaRoom['camera'], 'send'>>

/**
 * What a member sends, as they chose last. It lives as long as they take part in a call or a stream: rooms come and go
 * with the line, and each of them gets what is chosen by then. Whatever opens, changes or takes a device away is seen
 * in the room by itself.
 */
export class OwnMedia {
  /** The picture, or whether microphone and camera are on. */
  readonly changes = new Events<void>()
  /** A device has ended by itself, and could not be opened again. */
  readonly losses = new Events<OwnDevice>()
  readonly #microphone: OwnMicrophone
  readonly #camera: OwnCamera
  #room: ReceivingRoom | undefined

  constructor({ microphone, camera }: Devices, { isSeen = false } = {}) {
    const listenerFor = (device: OwnDevice) => ({
      changed: () => {
        this.changes.tell()
        this.sent(device).catch(this.#note)
      },
      lost: (error: unknown) => {
        this.#note(error)
        this.losses.tell(device)
      },
    })
    this.#microphone = new OwnMicrophone(microphone, listenerFor('microphone'))
    this.#camera = new OwnCamera(camera, isSeen, listenerFor('camera'))
  }

  /** As the member wants it: true also while the microphone is yet to open, or somebody keeps them silent. */
  get microphoneOn() {
    return this.#microphone.isOn
  }

  /** Whether there is a voice to send. */
  get isHeard() {
    return this.#microphone.track !== undefined
  }

  get isHeld() {
    return this.#microphone.isHeld
  }

  get cameraOn() {
    return this.#camera.track !== undefined
  }

  get video() {
    return this.#camera.video
  }

  // ---- what the member chooses: settles when the room has it; a failure leaves the device off ----

  async setMicrophone(on: boolean) {
    await this.#microphone.turn(on)
    await this.#orOff('microphone')
  }

  async setCamera(on: boolean) {
    await this.#camera.turn(on)
    await this.#orOff('camera')
  }

  async flipCamera() {
    if (this.cameraOn) await this.#camera.flip()
  }

  // ---- what was chosen before ----

  /** Opens the microphone, if the member wants to be heard. Until then, choices are only noted. */
  openMicrophone() {
    return this.#microphone.open()
  }

  /** Opens the camera, if the member wants to be seen. */
  openCamera() {
    return this.#camera.open()
  }

  /** Somebody else keeps the member silent, or does so no more. Settles when they can be heard again. */
  hold(isHeld: boolean) {
    return this.#microphone.hold(isHeld)
  }

  /** Gives the devices back at once. What the member has chosen stays. */
  close() {
    this.#microphone.close()
    this.#camera.close()
  }

  /** The same for whoever leaves the room now: the others hear of that, and not first that the camera is off. */
  end() {
    this.#room = undefined
    this.close()
  }

  // ---- the room ----

  /** From now on this room gets what the member sends, and no other one. Returns what ends that. */
  sendTo(room: ReceivingRoom) {
    this.#room = room
    return () => {
      if (this.#room === room) this.#room = undefined
      for (const device of ['microphone', 'camera'] as const) room[device].send(undefined).catch(() => {})
    }
  }

  /** Settles when the room has what the member sends. Nobody waits for a line that is being mended. */
  async sent(device: OwnDevice) {
    const room = this.#room
    if (!room) return
    const { track } = device === 'camera' ? this.#camera : this.#microphone
    const sending = room[device].send(track)
    // The next room gets it, if this one does not come back.
    const isThere = () => room === this.#room && room.isConnected
    if (!isThere()) return void sending.catch(() => {})
    await sending.catch(error => {
      if (isThere()) throw error
    })
  }

  /** Members see and hear that a device is off if nobody else gets anything from it. */
  async #orOff(device: OwnDevice) {
    try {
      await this.sent(device)
    } catch (error) {
      void (device === 'camera' ? this.#camera : this.#microphone).turn(false)
      throw error
    }
  }

  readonly #note = (error: unknown) => reporter.recordMessage(`own media: ${error}`)
}

/** Makes what a member sends. `isSeen`: they want to begin with the camera on. */
export const ownMediaFactoryProvider = provider('ownMediaFactory', ref => {
  const devices = { microphone: ref.watch(microphoneProvider), camera: ref.watch(cameraProvider) }
  return (how?: { isSeen: boolean }) => new OwnMedia(devices, how)
})
