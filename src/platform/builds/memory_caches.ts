/** What browsers keep for service workers, for tests. */
export function memoryCaches(origin: string): Pick<CacheStorage, 'open' | 'match' | 'keys' | 'delete'> {
  // A Map keeps the order of insertion, so a `match` without `cacheName` searches the caches in
  // the order in which they were first opened.
  const all = new Map<string, MemoryCache>()
  const open = async (name: string) => {
    let cache = all.get(name)
    if (!cache) all.set(name, (cache = new MemoryCache(origin)))
    return cache as unknown as Cache
  }
  return {
    open,
    async match(request, { cacheName } = {}) {
      for (const [name, cache] of all) {
        const found = (cacheName === undefined || name === cacheName) && (await cache.match(request))
        if (found) return found
      }
      return undefined
    },
    keys: async () => [...all.keys()],
    delete: async name => all.delete(name),
  }
}

class MemoryCache implements Pick<Cache, 'match' | 'put' | 'delete' | 'keys'> {
  readonly #kept = new Map<string, Response>()

  constructor(private readonly origin: string) {}

  /**
   * Resolves relative addresses against the origin, so '/a' and its absolute form are one entry.
   * Method and headers play no part in the key.
   */
  #key = (request: RequestInfo | URL) =>
    new URL(request instanceof Request ? request.url : request, this.origin).href

  /**
   * Gives a clone, because a body can be read once and the kept response has to serve later
   * matches too.
   */
  match = async (request: RequestInfo | URL) => this.#kept.get(this.#key(request))?.clone()
  delete = async (request: RequestInfo | URL) => this.#kept.delete(this.#key(request))
  keys = async () => [...this.#kept.keys()].map(url => new Request(url))

  async put(request: RequestInfo | URL, response: Response) {
    // Keeps the response object itself, so the caller must not read its body afterwards: cloning a
    // used one throws.
    this.#kept.set(this.#key(request), response)
  }
}
