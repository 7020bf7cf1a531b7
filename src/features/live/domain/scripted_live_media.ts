import { wait } from '@/platform/time/timers'
import { type LiveDrop, type LiveMedia, LiveMediaException, type LiveVideos } from './live_media'

/** Camera, microphone and room as a test wants them: each step takes a moment, and fails as told. */
export class ScriptedLiveMedia implements LiveMedia {
  videos: LiveVideos = { guests: {} }
  isRoomConnected = false
  isCameraOpen = false
  isSounding = false
  isMicrophoneOn = false
  hasLeft = false
  #guestId = ''
  /** Only the latest wish counts. */
  #microphoneWishes = 0
  #cameraWishes = 0
  readonly #heard = new Set<(drop: LiveDrop) => void>()
  readonly #looked = new Set<() => void>()

  constructor(private readonly fault: () => 'room' | 'camera' | undefined = () => undefined) {}

  listenToVideos(heard: () => void) {
    this.#looked.add(heard)
    return () => void this.#looked.delete(heard)
  }

  listenToDrops(heard: (drop: LiveDrop) => void) {
    this.#heard.add(heard)
    return () => void this.#heard.delete(heard)
  }

  async openCamera() {
    await this.#step('camera')
    this.isCameraOpen = true
    this.#show({ host: {} as never, guests: {} })
  }

  async publish(_: unknown, microphoneOn: () => boolean) {
    await this.openCamera()
    await this.#step('room')
    this.isRoomConnected = true
    this.isMicrophoneOn = microphoneOn()
  }

  async republish(connection: unknown, microphoneOn: () => boolean) {
    this.isRoomConnected = false
    await this.publish(connection, microphoneOn)
  }

  async leaveRoom() {
    this.isRoomConnected = false
  }

  async watch() {
    await this.#step('room')
    this.isRoomConnected = true
    this.#show({ host: {} as never, guests: {} })
  }

  async countPictures(): Promise<number | undefined> {
    return undefined
  }

  setSound(on: boolean) {
    this.isSounding = on
  }

  async setMicrophone(on: boolean) {
    const wish = ++this.#microphoneWishes
    await this.#step('camera')
    if (wish === this.#microphoneWishes) this.isMicrophoneOn = on
  }

  async flipCamera() {
    await this.#step('camera')
  }

  async goOnAir(guestId: string, { camera, microphone }: { camera: boolean; microphone: boolean }) {
    this.#guestId = guestId
    await Promise.all([this.setMicrophone(microphone), this.setCamera(camera)])
  }

  closeMicrophone() {
    this.#microphoneWishes++
    this.isMicrophoneOn = false
  }

  leaveAir() {
    this.closeMicrophone()
    this.#cameraWishes++
    this.#turnCamera(false)
  }

  async setCamera(on: boolean) {
    const wish = ++this.#cameraWishes
    await this.#step('camera')
    if (wish === this.#cameraWishes) this.#turnCamera(on)
  }

  #turnCamera(on: boolean) {
    this.isCameraOpen = on
    this.#show({ ...this.videos, guests: on ? { [this.#guestId]: {} as never } : {} })
  }

  async leave() {
    this.hasLeft = true
    await wait(20)
    this.isRoomConnected = false
    this.isCameraOpen = false
    this.isMicrophoneOn = false
  }

  drop(how: LiveDrop) {
    if (how === 'microphone') this.isMicrophoneOn = false
    else if (how === 'camera') this.#turnCamera(false)
    else this.isRoomConnected = false
    for (const hear of [...this.#heard]) hear(how)
  }

  loseHost() {
    this.#show({ guests: {} })
  }

  /** Whether a room, a device or a listener is still to be given back. */
  get holdsSomething() {
    return this.isRoomConnected || this.isCameraOpen || this.#heard.size + this.#looked.size > 0
  }

  async #step(part: 'room' | 'camera') {
    await wait(30)
    if (this.hasLeft) throw new LiveMediaException('Live media was cancelled')
    if (this.fault() === part) throw new LiveMediaException(`no ${part}`)
  }

  #show(videos: LiveVideos) {
    this.videos = videos
    for (const look of [...this.#looked]) look()
  }
}
