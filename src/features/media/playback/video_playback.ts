import { playbackFocusProvider } from '@/core/lifecycle/playback_focus'
import { sameData } from '@/core/records/same_data'
import { keepTrue, Upkeep } from '@/core/values/upkeep'
import { Controller, controllerFamily } from '@/platform/container/container'
import { isVast } from '@/platform/pictures/vast'
import type { VideoFacts } from '@/platform/video/video_player'
import { reportIfBrokenProvider } from '../data/broken_films'
import { type MediaRenewals, mediaRenewalsProvider } from '../data/media_renewals'
import type { VideoAttachment } from '../domain/visual_media'
import { MediaSupply } from './media_supply'
import { type Loan, type PlayerBudget, playerBudgetProvider } from './player_budget'
import { WatchProgress } from './watch_progress'

export interface PlaybackState {
  /** Resting: the cover shows, and a tap starts the video. */
  readonly phase: 'resting' | 'open' | 'failed'
  readonly hasPicture: boolean
  readonly isPlaying: boolean
  readonly isWaiting: boolean
  /** The video plays, and has loaded enough to leave the network to the next one. */
  readonly isAhead: boolean
}

interface PlaybackOptions {
  /** The element that gets the moving picture. */
  readonly place: HTMLElement
  readonly loops: boolean
  /** Called when the video was watched to its end, without a gap. */
  readonly onCompleted?: (() => void) | undefined
}

interface PlaybackNeeds {
  readonly budget: Pick<PlayerBudget, 'take'>
  readonly renewals: Pick<MediaRenewals, 'renew' | 'forget'>
  /** Called for a video that did not open, though its address is new. */
  readonly reportIfBroken: (video: VideoAttachment) => unknown
  readonly mayPlay: () => boolean
}

const resting: PlaybackState = {
  phase: 'resting',
  hasPicture: false,
  isPlaying: false,
  isWaiting: false,
  isAhead: false,
}

/**
 * One video on the screen. What a view asks for while it must not play is not made up for later. A video that has
 * failed is tried again, more and more seldom, as long as somebody looks.
 */
export class VideoPlayback extends Controller<PlaybackState> {
  readonly upkeep = new Upkeep(() => (this.state.phase === 'failed' ? () => this.#tryAgain() : undefined))
  #video: VideoAttachment | undefined
  #options: PlaybackOptions | undefined
  #loan: Loan | undefined
  #stopListening = () => {}
  #isCovered = false
  /** Another page lay over the video when it was opened, or before it had moved: it starts when it can be seen. */
  #isUnseen = false
  /** Where to go on, in seconds. */
  #at = 0
  #supply: MediaSupply<'video'> | undefined
  #progress = new WatchProgress()
  /** The member or the phone has paused the video: it stays so when it comes back after a failure. */
  #isStopped = false
  /** Settles the attempt that upkeep waits for. Until there is something to see, the failure stays on the screen. */
  #attempt: { resolve(): void; reject(why: unknown): void } | undefined

  constructor(private readonly needs: PlaybackNeeds) {
    super(resting)
  }

  get player() {
    return this.#loan?.player
  }

  /** Shows a video, and plays it if it may. Behind another page it begins when it is seen. */
  open(video: VideoAttachment, options: PlaybackOptions) {
    this.close()
    this.#video = video
    this.#options = options
    this.#progress = new WatchProgress()
    this.#isUnseen = this.#isCovered
    this.#isStopped = false
    if (!this.#isUnseen) this.#start()
  }

  close() {
    this.#letGo()
    this.#loan?.end()
    this.#loan = undefined
    this.#at = 0
    this.#isUnseen = false
    this.state = resting
  }

  readonly toggle = () => {
    if (!this.#loan) return this.#start()
    if (this.state.isPlaying) this.pause()
    else this.play()
  }

  play() {
    const player = this.player
    if (!player || !this.#mayPlay) return
    if (player.facts.hasEnded) this.seek(0)
    player.play()
  }

  readonly pause = () => {
    this.#isStopped = true
    this.player?.pause()
  }

  seek(position: number) {
    this.#progress.jump(position)
    this.player?.seek(position)
  }

  /** Pauses while a finger looks for a place. Returns what goes there, and plays on if the video did before. */
  scrub(): (position: number) => void {
    const { player } = this
    const wasPlaying = this.state.isPlaying
    this.pause()
    return position => {
      if (!player || player !== this.player) return
      this.seek(position)
      if (wasPlaying) this.play()
    }
  }

  /** Behind another page nothing plays, and what has played does not start again by itself afterwards. */
  setCovered(isCovered: boolean) {
    this.#isCovered = isCovered
    this.#loan?.setCovered(isCovered)
    if (isCovered) {
      if (this.#loan && this.#at === 0 && !this.#isStopped) this.#isUnseen = true
      this.pause()
    } else if (this.#isUnseen) {
      this.#isUnseen = this.#isStopped = false
      if (this.#loan) this.play()
      else this.#start()
    }
  }

  readonly retry = () => {
    this.needs.renewals.forget(this.#video!.id)
    this.#start()
  }

  override dispose() {
    this.upkeep.stop()
    this.close()
  }

  #tryAgain() {
    const attempt = new Promise<void>((resolve, reject) => {
      this.#attempt = { resolve, reject }
    })
    this.#open(!this.#isStopped)
    return attempt
  }

  #start() {
    this.#letGo()
    this.state = { ...resting, phase: 'open', isWaiting: true }
    this.#open()
  }

  #open(plays = true) {
    const video = this.#video!
    const { place, loops } = this.#options!
    this.#isUnseen = false
    if (isVast(video, 'film')) return this.#fail()
    this.#loan?.end()
    const loan = this.needs.budget.take({ mediaId: video.id, onTaken: () => this.#taken() })
    this.#loan = loan
    loan.setCovered(this.#isCovered)
    const { player } = loan
    player.setLoop(loops)
    player.showIn(place)
    if (!loan.isLoaded) player.load(video.url, this.#at)
    this.#progress.jump(player.facts.position)
    this.#supply = new MediaSupply({
      id: video.id,
      kind: 'video',
      renewals: this.needs.renewals,
      load: renewed => this.#goOn(renewed),
      fail: why => this.#giveUp(why),
    })
    this.#stopListening = player.listen(() => this.#look())
    if (plays) this.play()
    this.#look()
  }

  #look() {
    const { facts } = this.player!
    const { position, duration, isPlaying, isWaiting, hasPicture, problem } = facts
    if (problem) return this.#watchSupply()
    // A phone plays by itself when somebody presses the button of its headphones, or of its lock screen.
    if (isPlaying && !this.#mayPlay) return this.pause()
    if (isPlaying !== this.state.isPlaying) this.#isStopped = !isPlaying
    if (position > 0) this.#at = position
    // At the moment of a pause, what was played until then still counts as watched.
    if (!(isPlaying || this.state.isPlaying)) this.#progress.jump(position)
    else if (this.#progress.play(facts.hasEnded ? duration : position, duration))
      this.#options!.onCompleted?.()
    this.#watchSupply()
    if (this.#attempt) {
      // Where the phone plays nothing by itself there is no picture yet: a known length is enough.
      if (!(hasPicture || (duration > 0 && !isPlaying))) return
      this.#attempt.resolve()
      this.#attempt = undefined
    }
    this.#show({
      phase: 'open',
      hasPicture,
      isPlaying,
      isWaiting: isWaiting || (isPlaying && !hasPicture),
      isAhead: isPlaying && !isWaiting && isAhead(facts, this.state.isAhead),
    })
  }

  get #mayPlay() {
    return !this.#isCovered && this.needs.mayPlay()
  }

  #watchSupply() {
    const { isPlaying, hasEnded, problem } = this.player!.facts
    const isMeantToMove = isPlaying && !hasEnded
    this.#supply!.watch({ place: this.#at, isMeantToMove, hasProblem: problem !== undefined })
  }

  #goOn(renewed: VideoAttachment) {
    const player = this.player!
    const wasPlaying = player.facts.isPlaying
    this.#video = renewed
    player.load(renewed.url, this.#at)
    if (wasPlaying) this.play()
  }

  #giveUp(why: unknown) {
    const { problem } = this.player!.facts
    if (why !== undefined) this.reportFailure(why)
    else if (problem && problem !== 'lost' && !this.#attempt) this.needs.reportIfBroken(this.#video!)
    this.#fail(why)
  }

  #fail(why?: unknown) {
    const attempt = this.#attempt
    this.#attempt = undefined
    this.#letGo()
    this.#loan?.end()
    this.#loan = undefined
    this.state = { ...resting, phase: 'failed' }
    if (attempt) attempt.reject(why)
    else this.upkeep.failed(why)
  }

  /** Another view has taken the player. A tap on this one plays the video again from where it was. */
  #taken() {
    this.#letGo()
    this.#loan = undefined
    this.state = resting
  }

  #letGo() {
    this.#stopListening()
    this.#stopListening = () => {}
    this.#supply?.end()
    this.#attempt?.resolve()
    this.#attempt = undefined
  }

  #show(state: PlaybackState) {
    if (!sameData(state, this.state)) this.state = state
  }
}

/** Whether the next seconds are loaded. Once they were, fewer will do, or the answer would flicker. */
function isAhead({ position, duration, bufferedTo }: VideoFacts, wasAhead: boolean): boolean {
  const left = duration - position
  return left > 0 && bufferedTo - position >= Math.min(left, wasAhead ? 1 : 3)
}

/** The playback of one view, by a name of its own. */
export const videoPlaybackProvider = controllerFamily('videoPlayback', (ref, _view: string) => {
  const playback = new VideoPlayback({
    budget: ref.watch(playerBudgetProvider('posts')),
    renewals: ref.watch(mediaRenewalsProvider),
    reportIfBroken: ref.watch(reportIfBrokenProvider),
    mayPlay: () => ref.read(playbackFocusProvider),
  })
  keepTrue(ref, playback)
  ref.listen(playbackFocusProvider, mayPlay => mayPlay || playback.pause())
  return playback
})
