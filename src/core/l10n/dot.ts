/** Stands between two facts. No line begins with it. */
export const dot = '\u00a0· '
