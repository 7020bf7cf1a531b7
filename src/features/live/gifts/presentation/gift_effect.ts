import { reporter } from '@/core/errors/reporter'
import { FormatError } from '@/core/json'
import type { MovingPicture, PictureFrame } from '@/platform/pictures/moving_picture'
import { wait } from '@/platform/time/timers'

const mostFrames = 360
/** In milliseconds. So late, a picture still seems to be in time. */
const unseen = 100

interface Needs {
  /** In milliseconds, by the clock that all phones share. */
  readonly elapsed: () => number
  readonly open: () => Promise<MovingPicture | undefined>
  readonly draw: (frame: PictureFrame) => void
  /** Where the browser can't take the animation apart: it plays by itself, from its beginning. */
  readonly playWhole: () => Promise<void>
  /** Shows the gift's cover again, instead of the animation. */
  readonly clear: () => void
  readonly loadSound: () => Promise<Blob>
  /** `place` is where the sound should be by now, in milliseconds. */
  readonly playSound: (sound: Blob, place: () => number) => void
  readonly stopSound: () => void
}

/**
 * One gift over a stream, at the same place on all phones: who comes late, or is slow, sees and hears what is due now.
 * It ends when its time is over, or whenever nobody sees it any more.
 */
export class GiftEffect {
  readonly #needs: Needs
  #isOver = false

  constructor(needs: Needs) {
    this.#needs = needs
  }

  async play() {
    const { open, playWhole, clear } = this.#needs
    try {
      const picture = await open()
      if (picture) return await this.#animate(picture)
      if (this.#isOver) return
      await playWhole()
      const begun = performance.now()
      if (!this.#isOver) await this.#sound(() => performance.now() - begun)
    } catch (error) {
      if (this.#isOver) return
      reporter.reportError(error, 'Playing live gift animation')
      clear()
      this.finish()
    }
  }

  finish() {
    this.#isOver = true
    this.#needs.stopSound()
  }

  async #animate(picture: MovingPicture) {
    const { elapsed, draw } = this.#needs
    const { frameCount } = picture
    try {
      if (this.#isOver) return
      if (frameCount < 2 || frameCount > mostFrames) throw new FormatError('Invalid gift animation')
      let isHeard = false
      for (let i = 0; i < frameCount; ) {
        const askedAt = elapsed()
        const frame = await picture.frame(i)
        const took = elapsed() - askedAt
        const end = frame.start + frame.duration
        const isLast = i === frameCount - 1
        if (!this.#isOver && frame.start > elapsed()) await wait(frame.start - elapsed())
        const isDue = !this.#isOver && (elapsed() < end + unseen || isLast)
        if (isDue) draw(frame)
        frame.close()
        if (isDue && !isHeard) {
          isHeard = true
          void this.#sound(elapsed)
        }
        if (this.#isOver || isLast) return
        // Frames that would be over by the time that they are decoded are left out.
        const missed = Math.floor((elapsed() + took - end) / Math.max(1, frame.duration))
        i = Math.min(frameCount - 1, i + 1 + Math.max(0, missed))
      }
    } finally {
      picture.close()
    }
  }

  /** The gift goes on while its sound is on the way. */
  async #sound(place: () => number) {
    try {
      const sound = await this.#needs.loadSound()
      if (!this.#isOver) this.#needs.playSound(sound, place)
    } catch (error) {
      if (!this.#isOver) reporter.reportError(error, 'Playing live gift audio')
    }
  }
}
