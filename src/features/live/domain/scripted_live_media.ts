import { wait } from '@/platform/time/timers'
import { type LiveDrop, LiveMediaException, type LiveVideos, type WatchedMedia } from './live_media'

/** A stream that comes as a test wants it: each step takes a moment, and fails as told. */
export class ScriptedLiveMedia implements WatchedMedia {
  videos: LiveVideos = { guests: {} }
  isRoomConnected = false
  isSounding = false
  hasLeft = false
  readonly #heard = new Set<(drop: LiveDrop) => void>()
  readonly #looked = new Set<() => void>()

  constructor(private readonly fault: () => 'room' | undefined = () => undefined) {}

  listenToVideos(heard: () => void) {
    this.#looked.add(heard)
    return () => void this.#looked.delete(heard)
  }

  listenToDrops(heard: (drop: LiveDrop) => void) {
    this.#heard.add(heard)
    return () => void this.#heard.delete(heard)
  }

  async watch() {
    await wait(30)
    if (this.hasLeft) throw new LiveMediaException('Live media was cancelled')
    if (this.fault()) throw new LiveMediaException('no room')
    this.isRoomConnected = true
    this.#show({ host: {} as never, guests: {} })
  }

  async countPictures(): Promise<number | undefined> {
    return undefined
  }

  setSound(on: boolean) {
    this.isSounding = on
  }

  async leave() {
    this.hasLeft = true
    await wait(20)
    this.isRoomConnected = false
  }

  drop(how: LiveDrop) {
    this.isRoomConnected = false
    for (const hear of [...this.#heard]) hear(how)
  }

  loseHost() {
    this.#show({ guests: {} })
  }

  /** Whether a room or a listener is still to be given back. */
  get holdsSomething() {
    return this.isRoomConnected || this.#heard.size + this.#looked.size > 0
  }

  #show(videos: LiveVideos) {
    this.videos = videos
    for (const look of [...this.#looked]) look()
  }
}
