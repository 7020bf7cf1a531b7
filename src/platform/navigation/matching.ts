import { type Route, splitLocation } from './page'

/** A page that a location names. */
export interface Match {
  readonly route: Route
  readonly location?: string
  readonly params: Readonly<Record<string, string>>
  readonly tab?: number
}

/**
 * The route that says most of the path wins, in whatever order they stand: '/posts/new' before '/posts/:id'.
 * The last match is the page itself, those before it lie below it.
 */
export function findPages(routes: readonly Route[], location: string): Match[] | undefined {
  const { path } = splitLocation(location)
  let best: Match | undefined
  for (const route of routes) {
    const tab = route.tabs?.findIndex(each => each.path === path) ?? -1
    if (tab >= 0) return [{ route, tab, params: {} }]
    // The page that holds the tabs has no location but theirs.
    const params = route.tabs ? undefined : matchPath(route.path, path)
    if (params && (!best || shape(route) < shape(best.route))) best = { route, location, params }
  }
  return best && [...pagesBelow(routes, best), best]
}

/** The pages that a route says lie below it, with the values that its own location names. */
function pagesBelow(routes: readonly Route[], { route: { over }, params }: Match): readonly Match[] {
  if (over === undefined) return []
  return (
    findPages(
      routes,
      over.replace(/:(\w+)/g, (_, name) => encodeURIComponent(params[name]!)),
    ) ?? []
  )
}

/** A text to sort routes that fit the same path: the one that names the earlier segments comes first. */
const shape = ({ path }: Route) => path.replace(/:[^/]+/g, '\uffff').replace(/[^/\uffff]+/g, '')

function matchPath(pattern: string, path: string) {
  const names = pattern.split('/')
  const segments = path.split('/')
  if (names.length !== segments.length) return undefined
  const params: Record<string, string> = {}
  for (const [i, name] of names.entries()) {
    const segment = segments[i]!
    if (name.startsWith(':')) {
      const value = decodeSegment(segment)
      if (value === undefined) return undefined
      params[name.slice(1)] = value
    } else if (name !== segment) return undefined
  }
  return params
}

/** Locations come from links and notifications: what cannot be an identifier fits no route. */
function decodeSegment(segment: string) {
  try {
    const value = decodeURIComponent(segment)
    return value === '' || value === '.' || value === '..' ? undefined : value
  } catch {
    return undefined
  }
}
