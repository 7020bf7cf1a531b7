/** Where everybody on stage stands, in rows from the top. */
export function stagePlaces(
  hostId: string,
  guestIds: readonly string[],
  viewerId: string | undefined,
): string[][] {
  const isGuest = viewerId !== undefined && guestIds.includes(viewerId)
  const own = viewerId === hostId || isGuest ? viewerId : undefined
  const others = [hostId, ...guestIds].filter(each => each !== own)
  const rows = own !== undefined ? [others, [own]] : [[hostId], [...guestIds]]
  // Four people stand two by two.
  const all = rows.flat()
  return all.length === 4 ? [all.slice(0, 2), all.slice(2)] : rows.filter(each => each.length > 0)
}
