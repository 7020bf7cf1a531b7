// A busy machine slows everything. So what it changes is measured beside a peer in the same run, and its budget is the
// ratio to that; only what no machine changes, such as a size, has a limit of its own.

/** What misses by less than a tenth is the machine's noise. */
const tolerance = 1.1

/**
 * The words for a table. A missed budget ends the run with a failure, once all figures are there: otherwise nobody
 * looks. What could not be measured is no number, and missed.
 */
export function atMost(most: number, found: number, unit = ''): string {
  return told(found <= most * tolerance, `<= ${most}${unit}`)
}

export function atLeast(least: number, found: number, unit = ''): string {
  return told(found >= least / tolerance, `>= ${least}${unit}`)
}

function told(isMet: boolean, budget: string) {
  if (!isMet) process.exitCode = 1
  return isMet ? budget : `${budget}  MISSED`
}
