/** Chance that gives the same world at every start. */
export class Chance {
  #state: number

  /** An area takes its own name as the seed: what it draws changes nothing for another. */
  constructor(seed: number | string) {
    this.#state =
      typeof seed === 'number'
        ? seed
        : [...seed].reduce((sum, each) => Math.imul(sum, 31) + each.charCodeAt(0), 7)
  }

  /** From 0 up to 1. */
  next() {
    this.#state = (this.#state + 0x6d2b79f5) | 0
    let mixed = Math.imul(this.#state ^ (this.#state >>> 15), 1 | this.#state)
    mixed = (mixed + Math.imul(mixed ^ (mixed >>> 7), 61 | mixed)) ^ mixed
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 2 ** 32
  }

  below(end: number) {
    return Math.floor(this.next() * end)
  }

  happens(share: number) {
    return this.next() < share
  }

  pick<T>(from: readonly T[]): T {
    return from[this.below(from.length)]!
  }

  /** So many different things of these, in a new order. */
  sample<T>(from: readonly T[], count: number): T[] {
    const left = [...from]
    return Array.from(
      { length: Math.min(count, left.length) },
      () => left.splice(this.below(left.length), 1)[0]!,
    )
  }

  uuid() {
    let hex = ''
    // Built by hand, for speed: a world has tens of thousands of ids, and every journey has a world of its own.
    for (let i = 0; i < 32; i++) hex += '0123456789abcdef'[this.below(16)]
    return `${hex.slice(0, 8)}-${hex.slice(8, 12)}-4${hex.slice(13, 16)}-a${hex.slice(17, 20)}-${hex.slice(20)}`
  }
}

/** A UUID that sorts as text by the time in it. */
export function datedId(time: number, chance: { uuid(): string } = { uuid: () => crypto.randomUUID() }) {
  const hex = time.toString(16).padStart(12, '0')
  return `${hex.slice(0, 8)}-${hex.slice(8)}-7${chance.uuid().slice(15)}`
}
