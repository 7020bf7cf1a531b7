/**
 * Where a player is, in seconds. One that does not know its film or sound yet can't be sent anywhere: WebKit then stands
 * still for good. So it goes as soon as it knows.
 */
export class PlayerPlace {
  #next: number | undefined

  constructor(private readonly player: HTMLMediaElement) {
    player.addEventListener('loadedmetadata', () => {
      if (this.#next !== undefined) player.currentTime = this.#next
    })
    player.addEventListener('seeked', () => {
      this.#next = undefined
    })
  }

  get position() {
    return this.#next ?? this.player.currentTime
  }

  /** While this is true, the player still shows the beginning. */
  get isOnItsWay() {
    return this.#next !== undefined
  }

  /** Loads a film or sound, to begin at this position. */
  load(url: string, position: number) {
    this.player.src = url
    this.#next = position > 0 ? position : undefined
  }

  go(position: number) {
    const isKnown = this.player.readyState > HTMLMediaElement.HAVE_NOTHING
    if (isKnown) this.player.currentTime = position
    this.#next = isKnown ? undefined : position
  }
}
