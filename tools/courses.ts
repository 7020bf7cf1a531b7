// Random tests play the same courses each time, so that an old fault stops no good change. New ones are looked for on
// purpose, as long as one likes: `ROUNDS=100 npm test parcel_kinds` plays a hundred times as many, all of them new.

/** How many times as many as usual. Undefined: the usual ones. */
export const rounds = process.env.ROUNDS ? Number(process.env.ROUNDS) : undefined

/** What a failure names plays that course again: `REPEAT='{"seed":1,"path":"2:3"}' npm test parcel_kinds`. */
export const repeat: { seed: number; path?: string } | undefined =
  process.env.REPEAT && JSON.parse(process.env.REPEAT)
