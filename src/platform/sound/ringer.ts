import { provider } from '../container/container'
import { vibrate } from '../touch/haptics'
import { claimSound } from './audio_session'
import { makeRingTone, makeSilence } from './ring_tone'
import { startWithTouch } from './start_with_touch'

/** Rings for a call, over and over. Asked twice, it does so once. */
export interface Ringer {
  start(): void
  stop(): void
}

/** In milliseconds, on and off; longer than any call rings. */
const shaking = Array.from({ length: 40 }, () => [700, 1_500]).flat()

/** One element for good: an iPhone lets it ring without a touch once it has played in one. */
class ElementRinger implements Ringer {
  readonly #audio = new Audio()
  #tone: string | undefined
  #end: (() => void) | undefined

  constructor() {
    this.#audio.loop = true
    // Elsewhere any touch of the page allows all of it to sound.
    if ('audioSession' in navigator) startWithTouch(() => this.#playSilence())
  }

  start() {
    if (this.#end) return
    this.#tone ??= URL.createObjectURL(makeRingTone())
    this.#audio.src = this.#tone
    const endClaim = claimSound('ambient')
    let stopWaiting = () => {}
    const ring = () => {
      vibrate(shaking)
      return this.#audio.play()
    }
    const end = () => {
      stopWaiting()
      endClaim()
      this.#audio.pause()
      vibrate(0)
    }
    this.#end = end
    ring().catch(() => {
      if (this.#end === end) stopWaiting = startWithTouch(ring)
    })
  }

  stop() {
    this.#end?.()
    this.#end = undefined
  }

  async #playSilence() {
    if (this.#end) return
    const endClaim = claimSound('ambient')
    const silence = URL.createObjectURL(makeSilence())
    this.#audio.src = silence
    try {
      await this.#audio.play()
      if (!this.#end) this.#audio.pause()
    } finally {
      URL.revokeObjectURL(silence)
      endClaim()
    }
  }
}

export const ringerProvider = provider<Ringer>('ringer', () => new ElementRinger(), { keepAlive: true })
