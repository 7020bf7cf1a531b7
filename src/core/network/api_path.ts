declare const encoded: unique symbol

/** A path of the service. Only `path` makes one. */
export type ApiPath = string & { readonly [encoded]: true }

/**
 * Encodes what is put into a path: identifiers come from links and pushes.
 *
 *     path`/users/${id}/posts`
 */
export function path(parts: TemplateStringsArray, ...ids: (string | number)[]): ApiPath {
  return String.raw({ raw: parts }, ...ids.map(id => encodeURIComponent(id))) as ApiPath
}

/** Encoding leaves dots alone, and a browser would take them as steps to another path. */
export function isComplete(path: ApiPath): boolean {
  return path
    .slice(1)
    .split('/')
    .every(segment => !['', '.', '..'].includes(segment))
}
