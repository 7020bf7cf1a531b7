/** In milliseconds. */
const memory = 100

/** All that the finger did on its way here: a busy page hears of that at once. */
export const stepsOf = (finger: PointerEvent): readonly PointerEvent[] => [
  // It is not there where a page came without encryption.
  ...(finger.getCoalescedEvents?.() ?? []),
  finger,
]

/** How fast a finger leaves: its last moment counts, however long it has hesitated before. */
export class Trail {
  #recent: PointerEvent[] = []

  land(finger: PointerEvent) {
    this.#recent = [finger]
  }

  follow(finger: PointerEvent) {
    const all = [...this.#recent, ...stepsOf(finger)]
    this.#recent = all.filter(each => finger.timeStamp - each.timeStamp < memory)
  }

  /** In pixels a second. */
  speedAt(lifted: PointerEvent) {
    const [from = lifted] = this.#recent
    const seconds = Math.max(1, lifted.timeStamp - from.timeStamp) / 1000
    return { x: (lifted.clientX - from.clientX) / seconds, y: (lifted.clientY - from.clientY) / seconds }
  }
}
