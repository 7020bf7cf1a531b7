/// <reference lib="webworker" />
/** What the build wrote in: a new build is a new text of this file, and so the browser notices it. */
declare const BUILD: { version: string; files: string[]; rareFiles: string[] }

const build = BUILD
const copy = `build-${build.version}`
const shell = '/index.html'
/** Files that few people need: whoever has used one keeps it, also from one build to the next. */
const used = 'used files'

/** The service worker's copy of the app, from which it starts without a network. */
export class BuildKeeper {
  constructor(private readonly worker: ServiceWorkerGlobalScope) {}

  async copy() {
    const cache = await caches.open(copy)
    await cache.addAll(build.files.map(file => new Request(file, { cache: fresh(file) })))
  }

  /** Undefined: no file of the app. */
  answer(request: Request, meanwhile: (work: Promise<unknown>) => void): Promise<Response> | undefined {
    const { origin, pathname } = new URL(request.url)
    if (request.method !== 'GET' || origin !== this.worker.location.origin) return undefined
    if (request.mode === 'navigate') return this.#page(request)
    if (build.files.includes(pathname)) return kept(pathname, request)
    return build.rareFiles.includes(pathname) ? keptOnceUsed(request, meanwhile) : undefined
  }

  /**
   * Opens the app from its copy. A newer build that waits takes over here, between two pages, where no
   * running page can lose the files that it has yet to load.
   */
  async #page(request: Request) {
    const { waiting } = this.worker.registration
    if (waiting && (await this.worker.clients.matchAll({ type: 'window' })).length < 2) {
      waiting.postMessage('take over')
      return new Response('', { headers: { refresh: '0' } })
    }
    return kept(shell, request)
  }

  async removeOldCopies() {
    const old = (await caches.keys()).filter(name => name.startsWith('build-') && name !== copy)
    await Promise.all(old.map(name => caches.delete(name)))
    const cache = await caches.open(used)
    for (const file of await cache.keys())
      if (!build.rareFiles.includes(new URL(file.url).pathname)) await cache.delete(file)
  }
}

async function kept(file: string, request: Request) {
  return (await (await caches.open(copy)).match(file)) ?? fetch(request)
}

async function keptOnceUsed(request: Request, meanwhile: (work: Promise<unknown>) => void) {
  const cache = await caches.open(used)
  const known = await cache.match(request.url)
  if (known) return known
  const answer = await fetch(request)
  // A full phone keeps nothing, and shows it all the same.
  if (answer.status === 200) meanwhile(cache.put(request.url, answer.clone()).catch(() => {}))
  return answer
}

/** Names with a hash never change their content; the others are asked for anew. */
function fresh(file: string): RequestCache {
  return file.startsWith('/assets/') ? 'default' : 'no-cache'
}
