import { loadLetters } from '@/platform/screen/fonts'
import { type LiveReaction, reactionEmoji } from '../domain/reaction'
import { reactionSize } from './flight'
import { reactionPictures } from './reaction_pictures'

const font = '26px "Tavo Emoji"'
/** In pixels: room for an emoji, which is wider than its font is high, and for its shadow. */
export const pictureSize = 40

/**
 * The emoji for which the font is loaded. The heart is in the same file as the fire, and also in that of the families,
 * since some have one: asked for by itself, it would load both.
 */
const lettersFor = (emoji: string) => (emoji === reactionEmoji.heart ? reactionEmoji.fire! : emoji)

/** Each reaction as it flies, drawn once: to draw letters anew in every frame would take most of its time. */
export class FlyingPictures {
  readonly #drawn = new Map<LiveReaction, OffscreenCanvas>()
  readonly #begun = new Map<LiveReaction, Promise<void>>()

  /** Undefined until it is prepared. */
  of(reaction: LiveReaction) {
    return this.#drawn.get(reaction)
  }

  prepare(reaction: LiveReaction) {
    const begun = this.#begun.get(reaction) ?? this.#draw(reaction)
    this.#begun.set(reaction, begun)
    return begun
  }

  async #draw(reaction: LiveReaction) {
    const size = Math.ceil(pictureSize * devicePixelRatio)
    const canvas = new OffscreenCanvas(size, size)
    const pen = canvas.getContext('2d')!
    const emoji = reactionEmoji[reaction]
    if (emoji) await loadLetters(font, lettersFor(emoji))
    pen.scale(devicePixelRatio, devicePixelRatio)
    pen.translate(pictureSize / 2, pictureSize / 2)
    // Many fly close together, and some over a bright picture.
    Object.assign(pen, { shadowColor: 'rgb(0 0 0 / 0.4)', shadowBlur: 3 * devicePixelRatio })
    if (emoji) {
      Object.assign(pen, { font, textAlign: 'center', textBaseline: 'middle' })
      pen.fillText(emoji, 0, 0)
    } else {
      const image = new Image()
      image.src = reactionPictures[reaction]!
      await image.decode()
      const scale = reactionSize / Math.max(image.width, image.height)
      const [width, height] = [image.width * scale, image.height * scale]
      pen.drawImage(image, -width / 2, -height / 2, width, height)
    }
    this.#drawn.set(reaction, canvas)
  }
}
