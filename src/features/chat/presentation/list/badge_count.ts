/** Up to a cap a badge counts, and then it says that there are many. */
export const badgeCountText = (count: number, cap = Number.POSITIVE_INFINITY) =>
  count < cap ? String(count) : `${cap - 1}+`
