/** What the names in a path stand for: '/posts/:id' gives `id`. */
export type ParamNames<Path extends string> = Path extends `${string}:${infer Name}/${infer Rest}`
  ? Name | ParamNames<Rest>
  : Path extends `${string}:${infer Name}`
    ? Name
    : never

type Values<Path extends string> = Path extends `${string}:${string}/${infer Rest}`
  ? [string, ...Values<Rest>]
  : Path extends `${string}:${string}`
    ? [string]
    : []

/** Makes the locations of one page: `postLocation(id)`. */
export interface LocationMaker<Path extends string = string> {
  (...values: Values<Path>): string
  readonly path: Path
}

/** Said once for each page; its route is made with it, so that no location leads nowhere. */
export function defineLocation<Path extends string>(path: Path): LocationMaker<Path> {
  const make = (...values: string[]) => {
    const rest = values.values()
    return path.replace(/:\w+/g, () => encodeURIComponent(rest.next().value!))
  }
  return Object.assign(make, { path })
}
