/// <reference lib="webworker" />
import type { PictureOwners } from './platform/pictures/kept_pictures'
import { isSignedPicture, PictureKeeper } from './platform/pictures/picture_keeper'

/** What the build wrote in: a new build is a new text of this file, and so the browser notices it. */
declare const BUILD: { version: string; files: string[]; rareFiles: string[] }

const build = BUILD
const copy = `build-${build.version}`
const shell = '/index.html'
/** Files that few people need: whoever has used one keeps it, also from one build to the next. */
const used = 'used files'

// The page's own global scope has the same name in the types.
const worker = self as unknown as ServiceWorkerGlobalScope

worker.addEventListener('install', event => {
  event.waitUntil(
    caches
      .open(copy)
      .then(cache => cache.addAll(build.files.map(file => new Request(file, { cache: fresh(file) })))),
  )
})

worker.addEventListener('activate', event => {
  event.waitUntil(removeOldCopies().then(() => worker.clients.claim()))
})

const pictures = new PictureKeeper()

worker.addEventListener('fetch', event => {
  if (isSignedPicture(event.request))
    return event.respondWith(pictures.show(event.request, work => event.waitUntil(work)))
  const { origin, pathname } = new URL(event.request.url)
  if (event.request.method !== 'GET' || origin !== worker.location.origin) return
  if (event.request.mode === 'navigate') event.respondWith(page(event.request))
  else if (build.files.includes(pathname)) event.respondWith(kept(pathname, event.request))
  else if (build.rareFiles.includes(pathname))
    event.respondWith(keptOnceUsed(event.request, work => event.waitUntil(work)))
})

worker.addEventListener('message', event => {
  if (event.data === 'take over') void worker.skipWaiting()
  else event.waitUntil(pictures.changeOwners(event.data as PictureOwners))
})

/**
 * Opens the app from its copy. A newer build that waits takes over here, between two pages, where no
 * running page can lose the files that it has yet to load.
 */
async function page(request: Request) {
  const { waiting } = worker.registration
  if (waiting && (await worker.clients.matchAll({ type: 'window' })).length < 2) {
    waiting.postMessage('take over')
    return new Response('', { headers: { refresh: '0' } })
  }
  return kept(shell, request)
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

async function removeOldCopies() {
  const old = (await caches.keys()).filter(name => name.startsWith('build-') && name !== copy)
  await Promise.all(old.map(name => caches.delete(name)))
  const cache = await caches.open(used)
  for (const file of await cache.keys())
    if (!build.rareFiles.includes(new URL(file.url).pathname)) await cache.delete(file)
}

/** Names with a hash never change their content; the others are asked for anew. */
function fresh(file: string): RequestCache {
  return file.startsWith('/assets/') ? 'default' : 'no-cache'
}
