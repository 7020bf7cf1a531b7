let last = 0

/**
 * Now, by the steady clock, and later than every moment before. Taken before a question leaves: its answer may not know
 * what was learned since.
 */
export function moment(): number {
  last = Math.max(performance.now(), last + 0.001)
  return last
}
