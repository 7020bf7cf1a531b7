import { Events } from '@/core/events'
import type { Loan, PlayerBudget } from '@/features/media/playback/player_budget'
import { after } from '@/platform/time/timers'
import { type LiveDrop, LiveMediaException, type LiveVideos, type WatchedMedia } from '../domain/live_media'

/** All in milliseconds. */
const openingPatience = 30_000
/** A picture may stand so long: while the player waits for more, and while it says that it plays. */
const stillPatience = { waiting: 60_000, playing: 20_000 }
const betweenLooks = 5_000
/** Fewer between two looks are a standstill: a stalled player jumps to the present now and then, and shows one. */
const fewestPictures = 5
/** In a second. Some phones count no pictures of a playlist: there, they are reckoned from the time played. */
const usualPictures = 25

/** The address of a playlist stops working after a while ('refused'): then the stream is joined anew. */
const drops = { refused: 'network', lost: 'stalled', unreadable: 'unreadable' } as const

const nothing: LiveVideos = { guests: {} }

/** A stream with a large audience: a video that never ends. */
export class PlaylistMedia implements WatchedMedia {
  #videos = nothing
  #loan: Loan | undefined
  #isHeard = true
  #hasLeft = false
  #hasDropped = false
  #stopListening = () => {}
  #stopWatching = () => {}
  /** Settles the promise of `watch`, which waits for the first picture. */
  #opening: { resolve(): void; reject(error: unknown): void } | undefined
  #pictures = 0
  #seen = { frames: 0, position: 0 }
  readonly #drops = new Events<LiveDrop>()
  readonly #views = new Events<void>()

  constructor(private readonly budget: Pick<PlayerBudget, 'take'>) {}

  get videos() {
    return this.#videos
  }

  listenToVideos(heard: () => void) {
    return this.#views.listen(heard)
  }

  listenToDrops(heard: (drop: LiveDrop) => void) {
    return this.#drops.listen(heard)
  }

  /** Settles when there is a picture, or the phone waits for a touch before it shows one. */
  async watch(url: string) {
    if (this.#hasLeft) throw new LiveMediaException('Live media was cancelled')
    const opened = new Promise<void>((resolve, reject) => {
      this.#opening = { resolve, reject }
    })
    const stopWaiting = after(openingPatience, () =>
      this.#settle()?.reject(new LiveMediaException('Video did not become ready')),
    )
    this.#loan = this.budget.take({ mediaId: url, onTaken: () => this.#drop('ended') })
    const { player } = this.#loan
    player.loadPlaylist(url)
    player.setSound(this.#isHeard)
    player.play()
    this.#stopListening = player.listen(() => this.#look())
    try {
      await opened
    } finally {
      stopWaiting()
    }
    if (!this.#hasLeft && !this.#hasDropped) this.#lookLater(this.#count(), performance.now())
  }

  setSound(on: boolean) {
    this.#isHeard = on
    const player = this.#loan?.player
    player?.setSound(on)
    // The phone has stopped the video while nobody looked.
    if (on && player && !player.facts.isPlaying) this.#goOn()
  }

  readonly #goOn = () => {
    this.#loan?.player.seekPresent()
    this.#loan?.player.play()
  }

  /**
   * Players repeat the last seconds of a playlist that has stopped, or go on in time over a still. Only what is new and
   * moves counts.
   */
  async countPictures() {
    return this.#videos.host && this.#count()
  }

  async leave() {
    this.#hasLeft = true
    this.#stopWatching()
    this.#stopListening()
    this.#settle()?.reject(new LiveMediaException('Live media was cancelled'))
    this.#loan?.end()
    this.#loan = undefined
    this.#show(nothing)
  }

  #look() {
    const { player } = this.#loan!
    const { hasPicture, problem, hasEnded, isPlaying } = player.facts
    if (problem || hasEnded) return this.#drop(problem ? drops[problem] : 'stalled')
    const { host, goOn } = this.#videos
    if (!host && !hasPicture && isPlaying) return
    this.#settle()?.resolve()
    if (host && isPlaying === !goOn) return
    this.#show({ host: { player }, guests: {}, isWhole: true, ...(!isPlaying && { goOn: this.#goOn }) })
  }

  #count() {
    const { frames, position } = this.#loan!.player.facts
    const before = this.#seen
    const time = position - before.position
    const pictures = frames > 0 ? frames - before.frames : time * usualPictures
    if (pictures > 0 && time > 0) this.#pictures += pictures
    this.#seen = { frames, position: Math.max(position, before.position) }
    return this.#pictures
  }

  /** Counts only while the member may hear the stream: a phone may draw nothing of a video that nobody sees. */
  #watchForStandstill(before: number, since: number) {
    const { isPlaying, isWaiting } = this.#loan!.player.facts
    const [pictures, now] = [this.#count(), performance.now()]
    const isStill = this.#isHeard && isPlaying && pictures - before < fewestPictures
    if (isStill && now - since >= stillPatience[isWaiting ? 'waiting' : 'playing'])
      return this.#drop('stalled')
    const { isStill: wasStill = false, ...videos } = this.#videos
    if (isStill !== wasStill) this.#show(isStill ? { ...videos, isStill } : videos)
    this.#lookLater(pictures, isStill ? since : now)
  }

  #lookLater(pictures: number, since: number) {
    this.#stopWatching = after(betweenLooks, () => this.#watchForStandstill(pictures, since))
  }

  /** Tells one drop at most. If the playlist never opened, `watch` throws instead, and only 'unreadable' is told. */
  #drop(how: LiveDrop) {
    if (this.#hasLeft || this.#hasDropped) return
    this.#hasDropped = true
    this.#stopWatching()
    const opening = this.#settle()
    if (!opening || how === 'unreadable') this.#drops.tell(how)
    opening?.reject(new LiveMediaException(`The playlist is ${how}`))
  }

  /** Gives what settles the promise of `watch`, once. */
  #settle() {
    const opening = this.#opening
    this.#opening = undefined
    return opening
  }

  #show(videos: LiveVideos) {
    if (videos === this.#videos) return
    this.#videos = videos
    this.#views.tell()
  }
}
