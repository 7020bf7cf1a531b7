import { type Route, splitLocation } from './page'

/** A page that a location names. */
export interface Match {
  readonly route: Route
  readonly location?: string
  readonly params: Readonly<Record<string, string>>
  readonly tab?: number
}

/** The first route that fits wins. The last match is the page itself, those before it lie below it. */
export function findPages(routes: readonly Route[], location: string): Match[] | undefined {
  const { path } = splitLocation(location)
  for (const route of routes) {
    if (route.tabs) {
      const tab = route.tabs.findIndex(each => each.path === path)
      if (tab >= 0) return [{ route, tab, params: {} }]
      continue // the page that holds the tabs has no location but theirs
    }
    const params = matchPath(route.path, path)
    if (params) return [{ route, location, params }]
    for (const over of route.over ?? []) {
      const overParams = matchPath(`${route.path}/${over.path}`, path)
      if (overParams)
        return [
          { route, location: route.path, params: {} },
          { route: over, location, params: overParams },
        ]
    }
  }
  return undefined
}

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
