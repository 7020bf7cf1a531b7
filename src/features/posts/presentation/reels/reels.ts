/** The reels of a screen, in the order in which they came: they keep it, whatever their list does. */
export interface Reels {
  readonly ids: readonly string[]
  readonly current: string | undefined
  /** The reel that the member came for, as long as the list does not have it: it shows all the same. */
  readonly guest: string | undefined
}

/** `isPlace`: the list has an order of its own and opens at `start`. Otherwise `start` comes first. */
export function firstReels(list: readonly string[], start?: string, isPlace = false): Reels {
  const isThere = start !== undefined && list.includes(start)
  const guest = isThere ? undefined : start
  if (start === undefined || (isThere && isPlace)) return { ids: list, current: start ?? list[0], guest }
  return { ids: [start, ...list.filter(id => id !== start)], current: start, guest }
}

/**
 * Reels that the list has no more go, new ones come at the end. The one being watched goes only when it has `left`,
 * not because the service has chosen other ones. The next one takes its place.
 */
export function reelsAfter(
  { ids, current, guest }: Reels,
  list: readonly string[],
  left: ReadonlySet<string>,
): Reels {
  const there = new Set(list)
  const stays = (id: string) => !left.has(id) && (there.has(id) || id === current || id === guest)
  const kept = ids.filter(stays)
  const known = new Set(kept)
  const next = [...kept, ...list.filter(id => !known.has(id) && !left.has(id))]
  const place = ids.slice(0, Math.max(0, ids.indexOf(current!))).filter(stays).length
  return {
    ids: next,
    current: current !== undefined && stays(current) ? current : next[Math.min(place, next.length - 1)],
    guest: guest === undefined || there.has(guest) ? undefined : guest,
  }
}
