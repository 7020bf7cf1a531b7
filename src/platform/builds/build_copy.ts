import { sha256 } from '../files/sha256'
import { meansFull, withRoom } from '../pictures/seen_pictures'
import type { CopyState, Release } from './release'

interface ListedFile {
  /** As in "/index.html". */
  readonly path: string
  readonly size: number
  readonly sha256: string
}

interface FileList {
  /** What a start without a network needs. */
  readonly files: readonly ListedFile[]
  /** What few people need: a phone brings it when it is used. */
  readonly rareFiles: readonly ListedFile[]
}

const releaseKey = '/release'
const listKey = '/files'
/** So many files at the same time. More would take the line from what the member looks at. */
const atOnce = 6
const patience = 120_000
const pauseAfterFailure = 3_000

const prefix = 'build '
/** The cache of rare files: a phone that has used one keeps it, also from one build to the next. */
const used = 'used files'
const cacheOf = (digest: string) => prefix + digest

class NotCopied extends Error {
  constructor(readonly reason: number | 'damaged' | 'full') {
    super(`${reason}`)
  }
}

/** The digests of all builds of which the phone has something. */
export async function buildsOnPhone(): Promise<string[]> {
  return (await caches.keys()).filter(name => name.startsWith(prefix)).map(name => name.slice(prefix.length))
}

export const removeBuild = (digest: string) => caches.delete(cacheOf(digest))

/** Creates nothing, unlike `caches.open`. */
export const fileOfBuild = (digest: string, path: string) =>
  caches.match(path, { cacheName: cacheOf(digest) })

export async function releaseOfBuild(digest: string): Promise<Release | undefined> {
  return (await fileOfBuild(digest, releaseKey))?.json()
}

export async function listOfBuild(digest: string): Promise<FileList | undefined> {
  return (await fileOfBuild(digest, listKey))?.json()
}

/** True when every file is there, to the last byte. Damaged files are removed: the next copy fetches them again. */
export async function isWhole(digest: string): Promise<boolean> {
  const kept = await fileOfBuild(digest, listKey)
  if (!kept || (await sha256(await kept.clone().arrayBuffer())) !== digest) return false
  const { files }: FileList = await kept.json()
  const cache = await caches.open(cacheOf(digest))
  let whole = true
  for (const file of files) {
    const bytes = await (await cache.match(file.path))?.arrayBuffer()
    if (bytes && (await sha256(bytes)) === file.sha256) continue
    await cache.delete(file.path)
    whole = false
  }
  return whole
}

/**
 * Brings a file that few people need, or that the phone has lost: the same to the last byte, or the server's refusal.
 * Undefined: the build has no such file.
 */
export async function bringFile(digest: string, path: string): Promise<Response | undefined> {
  const list = await listOfBuild(digest)
  const isOfFile = (file: ListedFile) => file.path === path
  const file = list?.files.find(isOfFile)
  const expected = (file ?? list?.rareFiles.find(isOfFile))?.sha256
  if (expected === undefined) return undefined
  let answer: Response | undefined
  // The browser's own copy may be damaged, too: then the file is asked for once more, past that.
  for (const cache of ['default', 'reload'] as const) {
    answer = await fetch(path, { cache })
    if (!answer.ok) continue
    const bytes = await answer.arrayBuffer()
    if ((await sha256(bytes)) !== expected) continue
    const brought = new Response(bytes, {
      headers: { 'content-type': answer.headers.get('content-type') ?? '' },
    })
    // A full phone keeps nothing, but shows the file all the same.
    const keep = async (kept: Response) => (await caches.open(file ? cacheOf(digest) : used)).put(path, kept)
    const isKept = keep(brought.clone())
    if (!file) isKept.then(() => bringNamed(digest, new TextDecoder().decode(bytes))).catch(() => {})
    await isKept.catch(() => {})
    return brought
  }
  // The server has it no more: the page offers the newer build.
  if (answer && !answer.ok) return answer
  throw new NotCopied('damaged')
}

/** Brings the rare scripts that this one names, for it may ask for them later without a network. */
async function bringNamed(digest: string, script: string) {
  const list = await listOfBuild(digest)
  for (const { path } of list?.rareFiles ?? []) {
    const isNamed = path.endsWith('.js') && script.includes(path.slice(path.lastIndexOf('/') + 1))
    if (isNamed && !(await usedFile(path))) await bringFile(digest, path)
  }
}

export const usedFile = (path: string) => caches.match(path, { cacheName: used })

/** Removes the rare files that this build does not have. */
export async function tidyUsedFiles(digest: string) {
  const rareFiles = new Set((await listOfBuild(digest))?.rareFiles.map(({ path }) => path))
  const cache = await caches.open(used)
  for (const file of await cache.keys())
    if (!rareFiles.has(new URL(file.url).pathname)) await cache.delete(file)
}

/**
 * Brings the files of one release to the phone. Each is checked and kept as it comes, so whatever ends the work, it
 * goes on with what is missing.
 */
export class BuildCopy {
  #received = 0
  #working: Promise<void> | undefined
  #stop = new AbortController()
  #pause: { reason: 'network' | 'retry'; until: number } | undefined

  #state: CopyState = { status: 'running', received: 0 }

  /** `neighbour`: another build on the phone. Files that both have are not fetched again. */
  constructor(
    readonly release: Release,
    private readonly neighbour?: string,
  ) {}

  /** Finds what an earlier life of the worker has brought. */
  async restore() {
    const list = await listOfBuild(this.release.sha256)
    if (!list) return
    const missing = await this.#missing(await caches.open(cacheOf(this.release.sha256)), list.files)
    if (missing.length === 0) this.#state = { status: 'complete', received: this.#received }
  }

  /** Tells how far the copy is. Goes on with it if nothing is being done, also after a failure that was told. */
  look(meanwhile: (work: Promise<unknown>) => void): CopyState {
    const state = this.#state
    if (state.status === 'failed') this.#state = { status: 'running', received: this.#received }
    else if (state.status === 'running' && !this.#working && !this.#isPausing) {
      this.#working = this.#work().finally(() => {
        this.#working = undefined
      })
    }
    if (this.#working) meanwhile(this.#working)
    if (state.status !== 'running') return state
    return { status: 'running', received: this.#received, ...(this.#pause && { pause: this.#pause.reason }) }
  }

  get #isPausing() {
    if (!this.#pause) return false
    const isBack = this.#pause.reason === 'network' && navigator.onLine
    return !isBack && Date.now() < this.#pause.until
  }

  async stop() {
    this.#stop.abort()
    await this.#working
  }

  async #work() {
    try {
      await this.complete()
      this.#state = { status: 'complete', received: this.#received }
    } catch (error) {
      if (this.#stop.signal.aborted) return
      if (error instanceof NotCopied && !(typeof error.reason === 'number' && mayPass(error.reason)))
        this.#state = { status: 'failed', received: this.#received, reason: error.reason }
      else
        this.#pause = {
          reason: navigator.onLine ? 'retry' : 'network',
          until: Date.now() + pauseAfterFailure,
        }
    }
  }

  /** Settles when all is there. */
  async complete(): Promise<void> {
    const { release } = this
    const cache = await caches.open(cacheOf(release.sha256))
    const files = await this.#files(cache)
    const shared = await this.#sharedFiles()
    const missing = await this.#missing(cache, files)
    const failed = new AbortController()
    const signal = AbortSignal.any([this.#stop.signal, failed.signal])
    const next = missing.values()
    const helpers = Array.from({ length: atOnce }, async () => {
      for (const file of next) {
        await this.#bring(cache, file, signal, shared.get(file.path) === file.sha256)
        this.#received += file.size
        this.#pause = undefined
      }
    })
    await Promise.all(helpers).finally(() => failed.abort())
  }

  /** The files that are still missing. Also counts how much is there. */
  async #missing(cache: Cache, files: readonly ListedFile[]) {
    const known = new Set((await cache.keys()).map(({ url }) => new URL(url).pathname))
    this.#received = 0
    return files.filter(file => {
      if (known.has(file.path)) this.#received += file.size
      return !known.has(file.path)
    })
  }

  /** The list is proved by the release, and proves everything else. */
  async #files(cache: Cache) {
    const { url, sha256: digest } = this.release
    const kept = await cache.match(listKey)
    if (kept) return ((await kept.json()) as FileList).files
    const bytes = await (await ask(url, this.#stop.signal, 'no-cache')).arrayBuffer()
    // Another list in its place: this release is not given out any more.
    if ((await sha256(bytes)) !== digest) throw new NotCopied(410)
    await put(cache, releaseKey, newFile(JSON.stringify(this.release), 'application/json'))
    await put(cache, listKey, newFile(bytes, 'application/json'))
    return (JSON.parse(new TextDecoder().decode(bytes)) as FileList).files
  }

  async #sharedFiles() {
    const list = this.neighbour === undefined ? undefined : await listOfBuild(this.neighbour)
    return new Map(list?.files.map(file => [file.path, file.sha256]))
  }

  async #bring(cache: Cache, file: ListedFile, signal: AbortSignal, isShared: boolean) {
    const url = new URL(file.path.slice(1), this.release.url).href
    const sources = [
      () => (isShared ? fileOfBuild(this.neighbour!, file.path) : undefined),
      // Names with a hash never change their content.
      () => ask(url, signal, file.path.startsWith('/assets/') ? 'default' : 'no-cache'),
      // What the browser keeps may have suffered, too.
      () => ask(url, signal, 'reload'),
    ]
    for (const source of sources) {
      const answer = await source()
      if (!answer) continue
      const type = answer.headers.get('content-type') ?? ''
      // Beside the answer that brought a script, and beside no other, browsers keep what they have compiled of it.
      const script = type.includes('javascript') ? answer.clone() : undefined
      const bytes = await answer.arrayBuffer()
      if ((await sha256(bytes)) === file.sha256) return put(cache, file.path, script ?? newFile(bytes, type))
    }
    throw new NotCopied('damaged')
  }
}

const mayPass = (status: number) => status >= 500 || [408, 425, 429].includes(status)

async function ask(url: string, signal: AbortSignal, cache: RequestCache) {
  const answer = await fetch(url, {
    cache,
    credentials: 'omit',
    signal: AbortSignal.any([signal, AbortSignal.timeout(patience)]),
  })
  if (!answer.ok) throw new NotCopied(answer.status)
  return answer
}

/**
 * Shown within a page of somebody else, the app would take taps that its member means for that page. And who has opened
 * it in a window could put a copy of the sign-in there.
 */
const onlyByItself = {
  'content-security-policy': "frame-ancestors 'none'",
  'cross-origin-opener-policy': 'same-origin',
}

const newFile = (content: ArrayBuffer | string, type: string) =>
  new Response(content, {
    headers: { 'content-type': type, ...(type.startsWith('text/html') && onlyByItself) },
  })

async function put(cache: Cache, path: string, file: Response) {
  try {
    await withRoom(() => cache.put(path, file.clone()))
  } catch (error) {
    throw meansFull(error) ? new NotCopied('full') : error
  }
}
