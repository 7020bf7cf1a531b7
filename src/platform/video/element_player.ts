import { provider } from '../container/container'
import { claimSoundWhileHeard } from '../sound/audio_session'
import type { VideoFacts, VideoPlayer } from './video_player'

const changes = [
  ...['durationchange', 'emptied', 'ended', 'error', 'loadeddata', 'pause', 'play', 'playing', 'progress'],
  ...['seeked', 'seeking', 'stalled', 'timeupdate', 'waiting'],
]

/** Plays in a `<video>` that stays for good: an iPhone allows sound to an element, not to the page. */
class ElementPlayer implements VideoPlayer {
  readonly #video = document.createElement('video')
  readonly #listeners = new Set<() => void>()
  #hasFrame = false
  #frame: number | undefined

  constructor() {
    const video = this.#video
    video.playsInline = true
    video.disableRemotePlayback = true
    video.addEventListener('playing', () => {
      this.#hasFrame = true
    })
    claimSoundWhileHeard(video)
    for (const change of changes) video.addEventListener(change, this.#tell)
    document.addEventListener('click', event => this.#touch(event), { capture: true, once: true })
  }

  get facts(): VideoFacts {
    const { currentTime, duration, buffered, paused, ended, readyState, error } = this.#video
    const ranges = Array.from(
      { length: buffered.length },
      (_, i) => [buffered.start(i), buffered.end(i)] as const,
    )
    const range = ranges.find(([start, end]) => start <= currentTime && currentTime <= end)
    return {
      position: currentTime,
      duration: Number.isFinite(duration) ? duration : 0,
      bufferedTo: range?.[1] ?? currentTime,
      isPlaying: !paused,
      isWaiting: !paused && !ended && readyState < HTMLMediaElement.HAVE_FUTURE_DATA,
      hasEnded: ended,
      // An iPhone may show nothing before it plays.
      hasPicture: this.#hasFrame && readyState >= HTMLMediaElement.HAVE_CURRENT_DATA,
      hasFailed: error !== null,
    }
  }

  listen(heard: () => void) {
    const listener = () => heard()
    this.#listeners.add(listener)
    return () => void this.#listeners.delete(listener)
  }

  load(url: string, at = 0) {
    const video = this.#video
    this.#forgetFrame()
    video.preload = 'metadata'
    video.src = url
    this.#frame = video.requestVideoFrameCallback?.(() => {
      this.#hasFrame = true
      this.#tell()
    })
    if (at > 0) video.currentTime = at
  }

  setLoop(loops: boolean) {
    this.#video.loop = loops
  }

  play() {
    void this.#play()
  }

  pause() {
    this.#video.pause()
  }

  seek(position: number) {
    this.#video.currentTime = position
  }

  showIn(place: HTMLElement) {
    place.append(this.#video)
  }

  release() {
    const video = this.#video
    this.#forgetFrame()
    video.pause()
    // One that is merely taken out of the page goes on loading.
    video.removeAttribute('src')
    video.load()
    video.remove()
  }

  readonly #tell = () => {
    for (const heard of [...this.#listeners]) heard()
  }

  #forgetFrame() {
    this.#hasFrame = false
    if (this.#frame !== undefined) this.#video.cancelVideoFrameCallback(this.#frame)
    this.#frame = undefined
  }

  /** Without sound until the page was touched, if the phone insists. */
  async #play() {
    const video = this.#video
    video.muted = false
    try {
      await video.play()
    } catch (error) {
      if (!(error instanceof DOMException && error.name === 'NotAllowedError')) return
      video.muted = true
      // To save power a phone refuses silent videos as well.
      await video.play().catch(() => {})
    }
  }

  /** From now on it may sound: what this touch has started, an iPhone lets sound for good. */
  #touch(event: Event) {
    const video = this.#video
    const isIdle = video.paused
    if (video.muted && !isIdle) soundTouch = event
    video.muted = false
    video.play().catch(() => {})
    if (isIdle) video.pause()
  }
}

let soundTouch: Event | undefined

/** Whether this press has brought the sound to a video that played without it: then that was all it was for. */
export const hasBroughtSound = (press: Event) => press === soundTouch

/** As many as phones play at the same time without trouble. */
export const videoPlayersProvider = provider<readonly VideoPlayer[]>(
  'videoPlayers',
  () => [new ElementPlayer(), new ElementPlayer()],
  { keepAlive: true },
)
