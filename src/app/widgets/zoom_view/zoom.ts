interface Size {
  readonly width: number
  readonly height: number
}

/** How far beyond its limits the size follows the fingers, until they let go. */
const give = 1.25
/** How much of a drag beyond the edge counts. */
const resistance = 1 / 3

/**
 * Which piece of a picture shows in a frame. Places in the picture are fractions of its sides, and so they stay
 * right when the screen turns; places in the frame are fractions of the frame.
 */
export class Zoom {
  scale = 1
  /** What is in the middle of the frame. */
  #x = 0.5
  #y = 0.5
  /** How much of the picture the frame shows at its first size. More than 1: there is room beside it. */
  #shows: Size = { width: 1, height: 1 }

  /** Measures and places the picture anew. Set by the view. */
  refresh = () => {}

  constructor(readonly mostScale: number) {}

  /** The sizes of both as they lie in the page, the picture's before any zoom. */
  fit(frame: Size, picture: Size) {
    this.#shows = { width: frame.width / picture.width, height: frame.height / picture.height }
  }

  get region() {
    const width = this.#shows.width / this.scale
    const height = this.#shows.height / this.scale
    return { left: this.#x - width / 2, top: this.#y - height / 2, width, height }
  }

  /** What the frame shows of the picture itself. */
  get piece() {
    const { left, top, width, height } = this.region
    const [right, bottom] = [clamp(0, left + width, 1), clamp(0, top + height, 1)]
    const [x, y] = [clamp(0, left, 1), clamp(0, top, 1)]
    return { left: x, top: y, width: right - x, height: bottom - y }
  }

  /** Puts this piece of the picture into the frame, which has its form. */
  show({ left, top, width, height }: Size & { left: number; top: number }) {
    this.refresh()
    this.scale = Math.min(this.#shows.width / width, this.#shows.height / height)
    this.#x = left + width / 2
    this.#y = top + height / 2
    this.refresh()
  }

  /** Goes on from where the picture was caught in flight. */
  catchAt(left: number, top: number, scale: number) {
    this.scale = scale
    const { width, height } = this.region
    this.#x = left + width / 2
    this.#y = top + height / 2
  }

  drag(x: number, y: number) {
    const { width, height } = this.region
    const held = (middle: number, length: number) => (middle === within(middle, length) ? 1 : resistance)
    this.#x -= x * width * held(this.#x, width)
    this.#y -= y * height * held(this.#y, height)
  }

  /** Changes the size; what lies at this place of the frame stays there. */
  grow(factor: number, x = 0.5, y = 0.5) {
    const before = this.region
    this.scale = clamp(1 / give, this.scale * factor, this.mostScale * give)
    const { width, height } = this.region
    this.#x += (x - 0.5) * (before.width - width)
    this.#y += (y - 0.5) * (before.height - height)
  }

  /** Back inside the limits, once the fingers have left. */
  settle() {
    this.scale = clamp(1, this.scale, this.mostScale)
    const { width, height } = this.region
    this.#x = within(this.#x, width)
    this.#y = within(this.#y, height)
  }
}

const clamp = (least: number, value: number, most: number) => Math.min(most, Math.max(least, value))

/** The nearest middle of a piece of this length that does not leave the picture. */
const within = (middle: number, length: number) =>
  length >= 1 ? 0.5 : clamp(length / 2, middle, 1 - length / 2)
