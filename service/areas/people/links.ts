/** The member at the other end, and a number that grows from link to link. */
export type Link = readonly [id: string, at: number]

export function placeOf([, at]: Link) {
  return String(at).padStart(12, '0')
}

/** All links of one kind between members, such as follows, in the order in which they were made. */
export class Links {
  readonly #from = new Map<string, Map<string, number>>()
  readonly #to = new Map<string, Map<string, number>>()
  #count = 0

  has(from: string, to: string) {
    return this.#from.get(from)?.has(to) ?? false
  }

  /** Returns whether anything has changed, as `remove` does. */
  add(from: string, to: string) {
    if (this.has(from, to)) return false
    const at = ++this.#count
    const keep = (side: Map<string, Map<string, number>>, one: string, other: string) =>
      side.set(one, (side.get(one) ?? new Map()).set(other, at))
    keep(this.#from, from, to)
    keep(this.#to, to, from)
    return true
  }

  remove(from: string, to: string) {
    this.#to.get(to)?.delete(from)
    return this.#from.get(from)?.delete(to) ?? false
  }

  /** The newest first. */
  from(id: string): Link[] {
    return [...(this.#from.get(id) ?? [])].reverse()
  }

  to(id: string): Link[] {
    return [...(this.#to.get(id) ?? [])].reverse()
  }

  countFrom(id: string) {
    return this.#from.get(id)?.size ?? 0
  }

  countTo(id: string) {
    return this.#to.get(id)?.size ?? 0
  }

  forget(id: string) {
    for (const [to] of this.from(id)) this.remove(id, to)
    for (const [from] of this.to(id)) this.remove(from, id)
  }
}
