/** For members who asked their phone for less movement. Style sheets know it by themselves. */
export function prefersStillness(): boolean {
  return matchMedia('(prefers-reduced-motion: reduce)').matches
}
