/** The reels of a screen, in the order in which they were met: whatever their list does, nothing moves away. */
export interface Reels {
  readonly ids: readonly string[]
  readonly current: string | undefined
  /** What the member came for shows also as long as the list does not have it. */
  readonly guest: string | undefined
}

/** `isPlace`: a list that somebody has laid out opens at `start`. Others follow it. */
export function firstReels(list: readonly string[], start?: string, isPlace = false): Reels {
  const isThere = start !== undefined && list.includes(start)
  const guest = isThere ? undefined : start
  if (start === undefined || (isThere && isPlace)) return { ids: list, current: start ?? list[0], guest }
  return { ids: [start, ...list.filter(id => id !== start)], current: start, guest }
}

/**
 * What the list has no more goes, what is new comes at the end. The one that is being watched goes only when it has `left`:
 * a list that was chosen anew says nothing against it. The next one takes its place.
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
