/** In milliseconds. */
const memory = 100

/** How fast a finger leaves: its last moment counts, however long it has hesitated before. */
export class Trail {
  #recent: PointerEvent[] = []

  land(finger: PointerEvent) {
    this.#recent = [finger]
  }

  follow(finger: PointerEvent) {
    this.#recent = [...this.#recent.filter(each => finger.timeStamp - each.timeStamp < memory), finger]
  }

  /** In pixels a second. */
  speedAt(lifted: PointerEvent) {
    const [from = lifted] = this.#recent
    const seconds = Math.max(1, lifted.timeStamp - from.timeStamp) / 1000
    return { x: (lifted.clientX - from.clientX) / seconds, y: (lifted.clientY - from.clientY) / seconds }
  }
}
