import type { Line } from './line'

/** Members who hear the same news: each is there from the first of their lines that enters to the last that leaves. */
export class Room {
  readonly #lines = new Map<string, Set<Line>>()

  constructor(private readonly changed: (memberId: string, isThere: boolean) => void = () => {}) {}

  get members(): string[] {
    return [...this.#lines.keys()]
  }

  get lines(): Line[] {
    return this.members.flatMap(each => this.linesOf(each))
  }

  linesOf(memberId: string): Line[] {
    return [...(this.#lines.get(memberId) ?? [])]
  }

  /** Adds a line, until that leaves or ends. */
  enter(line: Line) {
    if (!line.rooms) return
    line.rooms.add(this)
    const own = this.#lines.get(line.memberId)
    if (own) return void own.add(line)
    this.#lines.set(line.memberId, new Set([line]))
    this.changed(line.memberId, true)
  }

  leave(line: Line) {
    line.rooms?.delete(this)
    const own = this.#lines.get(line.memberId)
    if (!own?.delete(line) || own.size > 0) return
    this.#lines.delete(line.memberId)
    this.changed(line.memberId, false)
  }

  emit(name: string, payload?: object) {
    for (const line of this.lines) line.emit(name, payload)
  }
}
