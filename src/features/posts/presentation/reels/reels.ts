/** The reels of a screen, in the order in which they were met: whatever their list does, nothing moves away. */
export interface Reels {
  readonly ids: readonly string[]
  readonly current: string | undefined
  /** What the member came for shows also as long as the list does not have it. */
  readonly guest: string | undefined
}

export function firstReels(list: readonly string[], start?: string): Reels {
  if (start === undefined || list.includes(start))
    return { ids: list, current: start ?? list[0], guest: undefined }
  return { ids: [start, ...list], current: start, guest: start }
}

/** What is gone goes, what is new comes at the end. In the place of the current one comes the next. */
export function reelsAfter({ ids, current, guest }: Reels, list: readonly string[]): Reels {
  const there = new Set(list)
  const stillGuest = guest === undefined || there.has(guest) ? undefined : guest
  const kept = ids.filter(id => there.has(id) || id === stillGuest)
  const known = new Set(kept)
  const next = [...kept, ...list.filter(id => !known.has(id))]
  const isThere = current !== undefined && (there.has(current) || current === stillGuest)
  const place = Math.max(0, ids.indexOf(current!))
  return {
    ids: next,
    current: isThere ? current : next[Math.min(place, next.length - 1)],
    guest: stillGuest,
  }
}
