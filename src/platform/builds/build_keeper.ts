import { meansFull } from '../pictures/seen_pictures'
import {
  BuildCopy,
  bringFile,
  buildsOnPhone,
  fileOfBuild,
  isWhole,
  releaseOfBuild,
  removeBuild,
  tidyUsedFiles,
  usedFile,
} from './build_copy'
import {
  atStart,
  type ChosenBuild,
  changeChosenBuild,
  hasFailedToStart,
  readChosenBuild,
} from './chosen_build'
import { partOf } from './part_of_file'
import type { BuildOrder, BuildOrders, Release } from './release'

const shell = '/index.html'
/** In milliseconds: for no longer than this, a member looks at an empty page. */
const servedInTime = 10_000

type Meanwhile = (work: Promise<unknown>) => void
type Answers = {
  [Name in keyof BuildOrders]: (
    meanwhile: Meanwhile,
    ...args: Parameters<BuildOrders[Name]>
  ) => ReturnType<BuildOrders[Name]> | Promise<ReturnType<BuildOrders[Name]>>
}

/**
 * The service worker's copies of the app, from which it starts without a network.
 *
 * The browser renews the worker whenever the server has another one. So the worker belongs to no build: it serves the
 * one that was chosen, and only an update chooses another. On the way there is always one build that is whole: a new
 * one is copied beside the old, chosen by one record, and the old one goes only when the new one has said that it runs.
 *
 * Each start waits for that word. A build that never gives it makes way: for the one before, or, if there is none, for
 * what the server gives out.
 */
export class BuildKeeper {
  #chosen: Promise<ChosenBuild | undefined> | undefined
  readonly #copies = new Map<string, BuildCopy>()

  constructor(
    private readonly origin: string,
    /** Tells all windows that another build is in force. */
    private readonly tellWindows: () => Promise<void>,
  ) {
    // Read now, so that it is known by the time that the page is asked for.
    this.#read().catch(() => {})
  }

  /** Takes over from a former worker, which may have chosen another build since this one began. */
  takeOver() {
    this.#chosen = undefined
  }

  /** Copies the build that a first visit runs. Later ones come by updates alone. */
  async copyFirst() {
    if (await readChosenBuild()) return
    await this.#copyServed()
    // Removes the copies of a former worker, which kept them under other names.
    const old = (await caches.keys()).filter(name => name.startsWith('build-'))
    await Promise.all(old.map(name => caches.delete(name)))
  }

  /** Undefined for a request that is not about a file of the app. */
  answer(request: Request, meanwhile: Meanwhile): Promise<Response> | undefined {
    const { origin, pathname } = new URL(request.url)
    if (request.method !== 'GET' || origin !== this.origin) return undefined
    if (request.mode === 'navigate') return this.#page(request, meanwhile)
    return pathname.startsWith('/assets/') ? this.#file(request, pathname) : undefined
  }

  /** What pages order, and the answer to it. */
  async obey({ name, args }: BuildOrder, meanwhile: Meanwhile): Promise<unknown> {
    const act = this.#orders[name] as (meanwhile: Meanwhile, ...args: unknown[]) => unknown
    return act(meanwhile, ...args)
  }

  readonly #orders: Answers = {
    copies: async () => {
      const chosen = await this.#read()
      const waiting = (await buildsOnPhone()).filter(
        digest => digest !== chosen?.active && digest !== chosen?.previous,
      )
      const releases = await Promise.all(waiting.map(releaseOfBuild))
      return releases.filter(release => release !== undefined)
    },

    copy: async (meanwhile, release) => {
      const chosen = await this.#read()
      if (chosen?.active === release.sha256) return { status: 'complete', received: release.size }
      let copy = this.#copies.get(release.sha256)
      if (!copy) {
        this.#copies.set(release.sha256, (copy = new BuildCopy(release, chosen?.active)))
        await copy.restore()
      }
      return copy.look(meanwhile)
    },

    drop: async (_, { sha256 }) => {
      const chosen = await this.#read()
      await this.#copies.get(sha256)?.stop()
      this.#copies.delete(sha256)
      if (sha256 !== chosen?.active && sha256 !== chosen?.previous) await removeBuild(sha256)
    },

    choose: async (_, { sha256 }) => {
      const chosen = await this.#read()
      if (chosen?.active !== sha256) {
        this.#copies.delete(sha256)
        if (!(await isWhole(sha256))) throw new Error('The copy is damaged')
        try {
          await this.#change(known => ({ active: sha256, ...(known && { previous: known.active }) }))
        } catch (error) {
          if (meansFull(error)) return 'full'
          throw error
        }
      }
      await this.tellWindows()
      return undefined
    },

    started: async (meanwhile, versionCode) => {
      const chosen = await this.#read()
      if (!chosen) return undefined
      const { active, previous, gaveUp, failed } = chosen
      const release = await releaseOfBuild(active)
      if (release?.versionCode !== versionCode) {
        // The page that the server gave out instead runs. That of an older build, still open, proves nothing.
        if (!previous && hasFailedToStart(chosen)) atLeisure(this.#copyServed(chosen), meanwhile)
        return undefined
      }
      await this.#change(known => (known?.active === active ? { active, ...(failed && { failed }) } : known))
      if (hasFailedToStart(chosen)) atLeisure(new BuildCopy(release).complete(), meanwhile)
      if (previous) await removeBuild(previous)
      if (previous || gaveUp) await tidyUsedFiles(active)
      return gaveUp
    },

    hasFailed: async (_, { sha256 }) => (await this.#read())?.failed === sha256,
  }

  async #page(request: Request, meanwhile: Meanwhile) {
    return (await this.#start(meanwhile)) ?? fetch(request)
  }

  async #start(meanwhile: Meanwhile) {
    const known = await this.#read().catch(() => undefined)
    if (!known) return this.#find(shell)
    const chosen = atStart(known, Date.now())
    const { active, previous } = chosen
    if (hasFailedToStart(chosen) && previous) {
      await this.#goBack(active, previous).catch(() => {})
      return this.#find(shell)
    }
    const noted = this.#change(now => (now?.active === active ? chosen : now))
    atLeisure(noted, meanwhile)
    if (!hasFailedToStart(chosen)) return this.#find(shell)
    // Removes damaged files, so that the page gets them anew.
    await isWhole(active)
    return (await servedPage()) ?? this.#find(shell)
  }

  async #goBack(failed: string, previous: string) {
    const release = await releaseOfBuild(failed)
    await this.#change(() => ({ active: previous, gaveUp: release?.versionName ?? failed, failed }))
    await removeBuild(failed)
  }

  /** Copies what the server gives out now, in the place of a build that doesn't start, if there is another one. */
  async #copyServed(old?: ChosenBuild) {
    const answer = await fetch(`${this.origin}/release.json`, { cache: 'no-store' })
    if (!answer.ok) throw new Error(`The release was answered with ${answer.status}`)
    const told: Release = await answer.json()
    const url = new URL(told.url, this.origin)
    if (url.origin !== this.origin)
      throw new Error(`Builds come from the app's own server, not from ${url.origin}`)
    const release = { ...told, url: url.href }
    if (release.sha256 === old?.active) return
    await new BuildCopy(release, old?.active).complete()
    if (old) return this.#goBack(old.active, release.sha256)
    await this.#change(() => ({ active: release.sha256 }))
  }

  /** A page that was open before an update may still ask for files of its own build. */
  async #find(path: string) {
    const chosen = await this.#read().catch(() => undefined)
    // Whatever the phone has is better than no app.
    const builds = chosen ? [chosen.active, chosen.previous] : await buildsOnPhone()
    for (const build of builds) {
      const file = build && (await fileOfBuild(build, path))
      if (file) return file
    }
    return undefined
  }

  async #file(request: Request, path: string) {
    const file = (await this.#find(path)) ?? (await usedFile(path)) ?? (await this.#bring(path))
    return file ? partOf(file, request) : fetch(request)
  }

  async #bring(path: string) {
    const chosen = await this.#read().catch(() => undefined)
    if (!chosen) return undefined
    const { active, previous } = chosen
    return (await bringFile(active, path)) ?? (previous && bringFile(previous, path))
  }

  #read() {
    const reading = (this.#chosen ??= readChosenBuild())
    reading.catch(() => {
      if (this.#chosen === reading) this.#chosen = undefined
    })
    return reading
  }

  async #change(change: Parameters<typeof changeChosenBuild>[0]) {
    const next = await changeChosenBuild(change)
    this.#chosen = Promise.resolve(next)
  }
}

/** Work that nobody waits for. If it fails, the next start does it. */
const atLeisure = (work: Promise<unknown>, meanwhile: Meanwhile) => meanwhile(work.catch(() => {}))

/** The last way out: whatever the server has now. */
async function servedPage() {
  const page = await fetch(shell, { cache: 'no-cache', signal: AbortSignal.timeout(servedInTime) }).catch(
    () => undefined,
  )
  return page?.ok ? page : undefined
}
