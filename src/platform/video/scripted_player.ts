/*
 * Stands in for a real player without playing anything: time and buffer move only when a test
 * calls `become`. Loads and sound are recorded for the test to read, while calls without a body
 * leave no trace.
 */
import type { VideoFacts, VideoPlayer } from './video_player'

const still: VideoFacts = {
  position: 0,
  duration: 10,
  bufferedTo: 0,
  isPlaying: false,
  isWaiting: false,
  hasEnded: false,
  hasPicture: false,
  problem: undefined,
  frames: 0,
}

/** Does what the test says, and tells what it was told. */
export class ScriptedPlayer implements VideoPlayer {
  facts = still
  source: string | undefined
  loads: string[] = []
  isHeard = true
  #heard = new Set<() => void>()
  listen(heard: () => void) {
    this.#heard.add(heard)
    return () => void this.#heard.delete(heard)
  }
  become(facts: Partial<VideoFacts>) {
    // A new object each time: `still` is shared by all players and must stay as it is.
    this.facts = { ...this.facts, ...facts }
    // Goes through a copy, so a listener added meanwhile waits for the next change.
    for (const heard of [...this.#heard]) heard()
  }
  load(url: string, at = 0) {
    this.source = url
    this.loads.push(`${url} from ${at}`)
    this.facts = { ...still, position: at }
  }
  readonly element = {} as HTMLVideoElement
  loadPlaylist(url: string) {
    this.load(url)
  }
  setLoop() {}
  play = () => this.become({ isPlaying: true })
  pause = () => this.become({ isPlaying: false })
  seek = (position: number) => this.become({ position, hasEnded: false })
  seekPresent() {}
  setSound(on: boolean) {
    this.isHeard = on
  }
  showIn() {}
  release() {
    this.source = undefined
    this.facts = still
  }
}
