/** In milliseconds. A video has its own time. */
export const photoTime = 5_000

/** Gives a photo its time, however often it is held. The browser moves the bar by itself, and can stop it anywhere. */
export class PhotoClock {
  readonly #run: Animation
  #isPlaying = false
  #hasEnded = false

  constructor(
    bar: Pick<Element, 'animate'>,
    private readonly end: () => void,
  ) {
    this.#run = bar.animate({ transform: ['scaleX(0)', 'scaleX(1)'] }, { duration: photoTime, fill: 'both' })
    this.#run.pause()
    this.#run.onfinish = () => this.#look()
  }

  play(isPlaying: boolean) {
    if (isPlaying === this.#isPlaying) return
    this.#isPlaying = isPlaying
    // `play` would begin an animation anew that has finished.
    if (this.#run.playState === 'finished') this.#look()
    else if (isPlaying) this.#run.play()
    else this.#run.pause()
  }

  stop() {
    this.#isPlaying = false
    this.#run.cancel()
  }

  /** A photo that is held at the moment when its time is over waits for its end. */
  #look() {
    if (this.#hasEnded || !this.#isPlaying || this.#run.playState !== 'finished') return
    this.#hasEnded = true
    this.end()
  }
}
