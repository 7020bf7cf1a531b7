import { provider } from '../container/container'
import { isVast } from '../pictures/vast'
import { PlayerPlace } from '../screen/player_place'
import { claimSoundWhileHeard } from '../sound/audio_session'
import type { PlaylistLoader } from './playlist_loader'
import type { VideoFacts, VideoPlayer, VideoProblem } from './video_player'

const changes = [
  ...['durationchange', 'emptied', 'ended', 'error', 'loadeddata', 'pause', 'play', 'playing', 'progress'],
  ...['seeked', 'seeking', 'stalled', 'timeupdate', 'waiting'],
]

/** In seconds: as far as players themselves stay behind, to have something in hand. */
const behindPresent = 6

/** By the codes of media errors. */
const problems: Partial<Record<number, VideoProblem>> = { 3: 'unreadable', 4: 'refused' }

/** Plays in a `<video>` that stays for good: an iPhone allows sound to an element, not to the page. */
class ElementPlayer implements VideoPlayer {
  readonly element = document.createElement('video')
  readonly #video = this.element
  readonly #place = new PlayerPlace(this.#video)
  readonly #listeners = new Set<() => void>()
  /** What the player was told to do. The element may stand still all the same: the phone stops it, or lets it wait. */
  #isMeantToPlay = false
  #isTouched = false
  #loops = false
  #hasFrame = false
  #frame: number | undefined
  #isSilent = false
  #endPlaylist = () => {}
  #problem: VideoProblem | undefined

  constructor() {
    const video = this.#video
    video.playsInline = true
    video.disableRemotePlayback = true
    video.addEventListener('playing', () => {
      this.#hasFrame = true
      // The member may have started it from the lock screen, or by a button of their headphones.
      if (!video.paused) this.#isMeantToPlay = true
    })
    video.addEventListener('pause', () => this.#stopped())
    video.addEventListener('loadedmetadata', () => {
      if (isVast({ width: video.videoWidth, height: video.videoHeight }, 'film')) this.#refuse()
    })
    claimSoundWhileHeard(video)
    for (const change of changes) video.addEventListener(change, this.#tell)
    document.addEventListener('click', event => this.#touch(event), { capture: true, once: true })
  }

  get facts(): VideoFacts {
    const { duration, buffered, ended, readyState, error } = this.#video
    const { position, isOnItsWay } = this.#place
    const isPlaying = this.#isMeantToPlay
    const ranges = Array.from(
      { length: buffered.length },
      (_, i) => [buffered.start(i), buffered.end(i)] as const,
    )
    const range = ranges.find(([start, end]) => start <= position && position <= end)
    return {
      position,
      duration: Number.isFinite(duration) ? duration : 0,
      bufferedTo: range?.[1] ?? position,
      isPlaying,
      isWaiting: isPlaying && !ended && readyState < HTMLMediaElement.HAVE_FUTURE_DATA,
      hasEnded: ended && !this.#loops,
      // An iPhone may show nothing before it plays.
      hasPicture: this.#hasFrame && !isOnItsWay && readyState >= HTMLMediaElement.HAVE_CURRENT_DATA,
      problem: this.#problem ?? (error ? (problems[error.code] ?? 'lost') : undefined),
      frames: this.#video.getVideoPlaybackQuality().totalVideoFrames,
    }
  }

  listen(heard: () => void) {
    const listener = () => heard()
    this.#listeners.add(listener)
    return () => void this.#listeners.delete(listener)
  }

  load(url: string, at = 0) {
    this.#forget()
    this.#video.preload = 'metadata'
    this.#place.load(url, at)
    this.#awaitFrame()
  }

  loadPlaylist(url: string) {
    // Where there are no media sources, on iPhones, the element does all of it by itself.
    if (!('MediaSource' in globalThis)) return this.load(url)
    this.#forget()
    this.#awaitFrame()
    let isWanted = true
    let loader: PlaylistLoader | undefined
    this.#endPlaylist = () => {
      isWanted = false
      loader?.end()
    }
    const fail = (problem: VideoProblem) => {
      if (!isWanted) return
      this.#problem = problem
      this.#tell()
    }
    import('./playlist_loader').then(
      code => {
        if (!isWanted) return
        loader = new code.PlaylistLoader(url, this.#video, fail)
        if (this.#isMeantToPlay) this.play()
      },
      () => fail('lost'),
    )
  }

  setLoop(loops: boolean) {
    this.#loops = loops
  }

  play() {
    this.#isMeantToPlay = true
    this.#video.muted = this.#isSilent
    this.#video.play().catch(error => {
      if (error instanceof DOMException && error.name === 'NotAllowedError') this.#playSilently()
    })
  }

  pause() {
    const wasStopped = this.#isMeantToPlay && this.#video.paused
    this.#isMeantToPlay = false
    this.#video.pause()
    // When the phone had stopped the video just before, the element tells of no change.
    if (wasStopped) this.#tell()
  }

  seek(position: number) {
    this.#place.go(position)
  }

  seekPresent() {
    const { seekable } = this.#video
    if (seekable.length > 0) this.#place.go(Math.max(0, seekable.end(seekable.length - 1) - behindPresent))
  }

  setSound(on: boolean) {
    this.#isSilent = !on
    this.#video.muted = !on
  }

  showIn(place: HTMLElement) {
    const video = this.#video
    place.append(video)
    if (this.#isMeantToPlay && video.paused) this.play()
  }

  release() {
    this.#isSilent = false
    this.#unload()
    this.#video.remove()
  }

  readonly #tell = () => {
    for (const heard of [...this.#listeners]) heard()
  }

  #awaitFrame() {
    this.#frame = this.#video.requestVideoFrameCallback?.(() => {
      this.#hasFrame = true
      this.#tell()
    })
  }

  /** The film is larger than its record says. */
  #refuse() {
    this.#unload()
    this.#problem = 'unreadable'
    this.#tell()
  }

  #unload() {
    const video = this.#video
    this.#forget()
    video.pause()
    // A video that is merely taken out of the page goes on loading.
    video.removeAttribute('src')
    video.load()
  }

  #forget() {
    this.#isMeantToPlay = false
    this.#endPlaylist()
    this.#endPlaylist = () => {}
    this.#problem = undefined
    this.#hasFrame = false
    if (this.#frame !== undefined) this.#video.cancelVideoFrameCallback(this.#frame)
    this.#frame = undefined
  }

  /** The video was stopped by the phone, or has come to its end. */
  #stopped() {
    const video = this.#video
    // By now it may be playing again. A video that is being moved to another place never plays.
    if (!this.#isMeantToPlay || !video.paused || !video.isConnected) return
    // Not by `loop`: once a film has been sent to another place, some WebKits lose their way with it.
    if (video.ended && this.#loops) video.play().catch(() => {})
    // An iPhone lets a film begin, finds that it sounds, and stops it, as long as nobody has touched the page.
    else if (!this.#isTouched && !video.ended) this.#playSilently()
    else this.#isMeantToPlay = false
  }

  #playSilently() {
    const video = this.#video
    if (!this.#isMeantToPlay) return
    video.muted = true
    video.play().catch(() => {
      // To save power a phone refuses silent videos as well.
      if (!video.paused) return
      this.#isMeantToPlay = false
      this.#tell()
    })
  }

  /** The first touch of the page. What is started within it, an iPhone lets sound for good. */
  #touch(event: Event) {
    const video = this.#video
    const isIdle = !this.#isMeantToPlay
    this.#isTouched = true
    if (video.muted && !isIdle && !this.#isSilent) soundTouch = event
    video.muted = this.#isSilent
    video.play().catch(() => {})
    if (isIdle) video.pause()
  }
}

let soundTouch: Event | undefined

/** Whether this press has brought the sound to a video that played without it: then that was all it was for. */
export const hasBroughtSound = (press: Event) => press === soundTouch

/**
 * As many as phones play at the same time without trouble. All are there from the start: an iPhone lets only those sound
 * that were there when the page was touched.
 */
export const videoPlayersProvider = provider(
  'videoPlayers',
  () => {
    const [first, next, stream] = [new ElementPlayer(), new ElementPlayer(), new ElementPlayer()]
    return { posts: [first, next], streams: [stream] } satisfies Record<string, readonly VideoPlayer[]>
  },
  { keepAlive: true },
)
