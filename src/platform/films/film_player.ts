import { provider } from '../container/container'
import { PlayerPlace } from '../screen/player_place'
import type { SoundStage } from '../sound/sound_stage'
import { FilmProblem } from './film_problem'

/** Plays a film of this phone while it is edited. Times are whole microseconds. */
export interface FilmPlayer {
  readonly position: number
  readonly isPlaying: boolean
  /** The player would play, but its next picture is not there yet. */
  readonly isWaiting: boolean
  readonly hasEnded: boolean
  /** Hears of every change, and while it plays of every picture. */
  listen(heard: () => void): () => void
  /** Fails when the phone refuses, and with a `FilmProblem` where the film is damaged. */
  play(): Promise<void>
  pause(): void
  /** Settles when the picture of that moment is there. Fails with a `FilmProblem` if it can't be shown. */
  seek(position: number): Promise<void>
  /** From 0 to 1. */
  setVolume(volume: number): void
  showIn(place: HTMLElement): void
  close(): void
}

const changes = ['ended', 'error', 'pause', 'playing', 'seeked', 'timeupdate', 'waiting']

class ElementFilmPlayer implements FilmPlayer {
  readonly #video = document.createElement('video')
  readonly #place = new PlayerPlace(this.#video)
  readonly #url: string
  readonly #end = new AbortController()
  readonly setVolume: (volume: number) => void

  constructor(film: Blob, stage: SoundStage) {
    const video = this.#video
    this.#url = URL.createObjectURL(film)
    video.playsInline = true
    video.disableRemotePlayback = true
    video.preload = 'auto'
    video.src = this.#url
    this.setVolume = stage.lead(video)
  }

  get position() {
    return Math.round(this.#place.position * 1e6)
  }

  get isPlaying() {
    return !this.#video.paused && !this.#video.error
  }

  get isWaiting() {
    return this.#video.readyState < HTMLMediaElement.HAVE_FUTURE_DATA
  }

  get hasEnded() {
    return this.#video.ended
  }

  listen(heard: () => void) {
    const listening = new AbortController()
    const signal = AbortSignal.any([listening.signal, this.#end.signal])
    let frame = 0
    const follow = () => {
      cancelAnimationFrame(frame)
      if (signal.aborted) return
      heard()
      if (this.isPlaying) frame = requestAnimationFrame(follow)
    }
    for (const change of changes) this.#video.addEventListener(change, follow, { signal })
    return () => {
      listening.abort()
      cancelAnimationFrame(frame)
    }
  }

  async play() {
    if (this.#video.error) await this.seek(this.position)
    await this.#video.play()
  }

  pause() {
    this.#video.pause()
  }

  async seek(position: number) {
    const video = this.#video
    const { promise, resolve, reject } = Promise.withResolvers<void>()
    const listening = new AbortController()
    const signal = AbortSignal.any([listening.signal, this.#end.signal])
    video.addEventListener('seeked', () => resolve(), { signal })
    const fail = () => reject(new FilmProblem('unreadable', 'NOT_PLAYED'))
    video.addEventListener('error', fail, { signal })
    this.#end.signal.addEventListener('abort', () => resolve(), { signal: listening.signal })
    // After a damaged place, or when the phone has taken its decoder, a player goes nowhere: it must load the film anew.
    if (video.error) {
      // Otherwise it would read the first pictures, too, and fail again where these are the damaged ones.
      video.preload = 'metadata'
      video.load()
    }
    this.#place.go(position / 1e6)
    try {
      await promise
    } finally {
      listening.abort()
    }
  }

  showIn(place: HTMLElement) {
    place.append(this.#video)
  }

  close() {
    this.#end.abort()
    const video = this.#video
    video.pause()
    video.removeAttribute('src')
    video.load()
    video.remove()
    URL.revokeObjectURL(this.#url)
  }
}

export const openFilmPlayerProvider = provider(
  'openFilmPlayer',
  () =>
    (film: Blob, stage: SoundStage): FilmPlayer =>
      new ElementFilmPlayer(film, stage),
)
