import { provider } from '../container/container'
import { PlayerPlace } from '../screen/player_place'
import { claimSoundWhileHeard } from './audio_session'

/** What there is to know of a sound at this moment; times in seconds. */
export interface SoundFacts {
  readonly position: number
  /** 0 until it is known. */
  readonly duration: number
  readonly isPlaying: boolean
  readonly hasEnded: boolean
  /** The address gave no sound, or no more of it. */
  readonly hasFailed: boolean
}

/** Plays one sound after the other, without a picture. */
export interface SoundPlayer {
  readonly facts: SoundFacts
  /** Holds for whatever it plays next, too. */
  speed: number
  /** Hears of every change of the facts, the position now and then, until the returned function is called. */
  listen(heard: () => void): () => void
  load(url: string, at?: number): void
  /** Called within a tap. The phone may refuse, and then the sound is paused: that is no failure. */
  play(): void
  pause(): void
  seek(position: number): void
  /** Ends the sound and its download. */
  release(): void
}

const changes = ['durationchange', 'ended', 'error', 'pause', 'play', 'seeked', 'timeupdate']

/** One element for good: an iPhone lets it sound once a tap has started it, also with another source later. */
class ElementSoundPlayer implements SoundPlayer {
  readonly #audio = new Audio()
  readonly #place = new PlayerPlace(this.#audio)

  constructor() {
    claimSoundWhileHeard(this.#audio)
  }

  get facts(): SoundFacts {
    const { duration, paused, ended, error } = this.#audio
    return {
      position: this.#place.position,
      duration: Number.isFinite(duration) ? duration : 0,
      isPlaying: !paused && !ended,
      hasEnded: ended,
      hasFailed: error !== null,
    }
  }

  get speed() {
    return this.#audio.defaultPlaybackRate
  }

  set speed(speed) {
    // A new source begins at the default.
    this.#audio.defaultPlaybackRate = speed
    this.#audio.playbackRate = speed
  }

  listen(heard: () => void) {
    const listening = new AbortController()
    for (const change of changes)
      this.#audio.addEventListener(change, () => heard(), { signal: listening.signal })
    return () => listening.abort()
  }

  load(url: string, at = 0) {
    this.#place.load(url, at)
  }

  play() {
    this.#audio.play().catch(() => {})
  }

  pause() {
    this.#audio.pause()
  }

  seek(position: number) {
    this.#place.go(position)
  }

  release() {
    this.#audio.pause()
    this.#audio.removeAttribute('src')
    this.#audio.load()
  }
}

/** Opens a player of its own, for what sounds beside everything else. */
export const openSoundPlayerProvider = provider(
  'openSoundPlayer',
  () => (): SoundPlayer => new ElementSoundPlayer(),
)

export const soundPlayerProvider = provider('soundPlayer', ref => ref.read(openSoundPlayerProvider)(), {
  keepAlive: true,
})
